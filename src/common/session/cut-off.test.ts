/*
 * Begins work that never ends and checks that its text is shown again at each start until the
 * notice is closed.
 */
import { wait } from '@/common/lib/wait';
import { alerts } from '@/common/ui/alerts';
import { expect, test } from 'vitest';
import { orTellLater, tellCutOff } from './cut-off';

test('what was cut off twice is told until its user has answered once', async () => {
  // The pause gives both entries different times, and thus different keys.
  for (const pause of [2, 0]) {
    void orTellLater('PAT may still be there', () => new Promise(() => {}));
    await wait(pause);
  }
  const told = async () => {
    alerts.length = 0;
    await tellCutOff(); // the program has started again
    return alerts.at(-1);
  };
  expect(await told()).toBeDefined();
  (await told())!.closed!();
  expect(await told()).toBeUndefined();
});
