import type { ParamsOf, StateName } from './states';
import { type AllStates, useStates } from './use-states';

interface Link<N extends StateName<AllStates>> {
  readonly to: N;
  readonly params?: ParamsOf<AllStates, N>;
  readonly reload?: boolean;
}

/** Attributes that turn an element into a link to another screen, in this tab or a new one. */
export function useLink<N extends StateName<AllStates>>(link: Link<N>) {
  const states = useStates();

  function follow(click: Event): void {
    const event = click as MouseEvent;
    if (event.defaultPrevented || event.button > 1) return; // a button within the link has handled the click
    event.preventDefault();
    const opensNewTab = event.button === 1 || event.metaKey || event.ctrlKey || event.shiftKey;
    // A tab opened by `open` shares the session. One that the browser opens for a link does not.
    if (opensNewTab) open(states.href(link.to, link.params), '_blank');
    else void states.go(link.to, link.params, { reload: link.reload });
  }
  return () => ({ href: states.href(link.to, link.params), onClick: follow, onAuxclick: follow });
}
