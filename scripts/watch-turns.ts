import { AsyncLocalStorage } from 'node:async_hooks';
import { vi } from 'vitest';

// Within its turn, a change of a panel must not ask for another one: it would wait for itself, and so for ever. Here that
// fails at once, and says which change it is.

interface Turn {
  readonly name: string;
  readonly panelId: unknown;
  state: 'waits' | 'has its turn' | 'has ended';
}
const current = new AsyncLocalStorage<Turn>();
const all = new Set<Turn>();
/** For whoever looks for something that never ends: what waits for what, in the order of the presses. */
export const openTurns = (): string[] => [...all].map(({ name, state }) => `${name} ${state}`);

type Turns = typeof import('@/common/programming/sending/turns');
vi.mock('@/common/programming/sending/turns', async (original) => {
  const turns = await original<Turns>();
  const inOrder: Turns['inOrder'] = (panelId, lists, change) => {
    const one: Turn = { name: `${lists?.join() ?? 'everything'} of panel ${panelId}`, panelId, state: 'waits' };
    const outer = current.getStore();
    if (outer?.state === 'has its turn' && String(outer.panelId) === String(panelId))
      throw new Error(`The change of ${one.name} asks for a turn within that of ${outer.name}`);
    all.add(one);
    const changing = turns.inOrder(panelId, lists, () => {
      one.state = 'has its turn';
      return current.run(one, change);
    });
    const end = () => {
      one.state = 'has ended';
      all.delete(one);
    };
    changing.then(end, end);
    return changing;
  };
  return {
    ...turns,
    inOrder,
    turnAt: ((panelId, lists) => (work) => inOrder(panelId, lists, work)) as Turns['turnAt'],
  };
});
