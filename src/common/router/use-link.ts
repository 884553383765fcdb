import type { ParamsOf, StateName } from './states';
import { type AllStates, useStates } from './use-states';

interface Link<N extends StateName<AllStates>> {
  readonly to: N;
  readonly params?: ParamsOf<AllStates, N>;
  readonly reload?: boolean;
}

/** What makes an element lead to another screen, here or in a tab of its own. */
export function useLink<N extends StateName<AllStates>>(link: Link<N>) {
  const states = useStates();

  function follow(click: Event): void {
    const event = click as MouseEvent;
    if (event.defaultPrevented || event.button > 1) return; // a button inside the link took the tap
    event.preventDefault();
    const isElsewhere = event.button === 1 || event.metaKey || event.ctrlKey || event.shiftKey;
    // The browser gives the session to a tab that is opened from here, but not to one that it opens by itself.
    if (isElsewhere) open(states.href(link.to, link.params), '_blank');
    else void states.go(link.to, link.params, { reload: link.reload });
  }
  return () => ({ href: states.href(link.to, link.params), onClick: follow, onAuxclick: follow });
}
