/*
 * Starts changes of a panel without awaiting them and checks which of them wait, go on at once or
 * are refused. Their order comes from the order of the calls, and the one in front is held open by
 * a timer or by a promise that the test resolves by hand. What became of the later ones is read
 * from recorded steps, from their result or from how they reject. The open changes are state that
 * all tests share, so they are cleared after each one, and the panel services are put back.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { noteRead } from '@/common/lib/record-edits';
import { clearServices } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { afterEach, expect, test } from 'vitest';
import { panelServices, providePanelServices } from '../panel-services';
import type { Item } from '../types';
import { inOrder, whileChanging } from './turns';

/**
 * Copied before a test provides functions of its own, so that `afterEach` can hand back the ones
 * from the start.
 */
const given = { ...panelServices };
afterEach(() => {
  clearServices();
  providePanelServices(given);
});
const NEW_PANEL = 9;

type Lists = readonly ConceptKey[] | undefined;
test.each<[string, Lists, Lists, boolean, panelId?: number]>([
  ['the same list', ['zone_informations'], ['zone_informations'], true],
  ['another list', ['output_informations'], ['user_codes'], false],
  ['the areas of an arming mode', ['system_options'], ['area_informations'], true],
  ['one of several lists', ['user_codes', 'profiles'], ['profiles'], true],
  ['a list, while everything is changed', undefined, ['user_codes'], true],
  ['everything, while a list is changed', ['user_codes'], undefined, true],
  ['another list of a panel that was never connected', ['output_informations'], ['user_codes'], true, NEW_PANEL],
])('whoever changes %s waits for that, or goes on at once', async (_, first, second, isWaiting, panelId = 1) => {
  // Panel 9 counts as never connected, so `inOrder` drops the lists of its changes and treats each
  // as a change of everything. That is why outputs and user codes wait for each other there, but
  // not on panel 1.
  providePanelServices({ hasBeenEstablished: (id) => id !== NEW_PANEL });
  const steps: string[] = [];
  const change = (what: string, ms: number) => async () => {
    steps.push(`${what} begins`);
    await wait(ms);
    steps.push(`${what} ends`);
  };
  const both = [inOrder(panelId, first, change('first', 20)), inOrder(panelId, second, change('second', 1))];
  await Promise.all([...both, inOrder(panelId + 1, first, change('another panel', 0))]);
  expect(steps.indexOf('another panel ends')).toBeLessThan(steps.indexOf('first ends'));
  // If the second goes on at once, it begins within the 20 ms that the first takes. Everything has
  // been awaited by here, so both steps are recorded and neither index is -1.
  expect(steps.indexOf('second begins') > steps.indexOf('first ends')).toBe(isWaiting);
});

test('a new board does not wait for what the one before never answers, and gets nothing that waits behind that', async () => {
  let isEstablished = true;
  providePanelServices({ hasBeenEstablished: () => isEstablished });
  let answer = () => {};
  void inOrder(1, ['output_informations'], () => new Promise<void>((done) => (answer = done)));
  const behind = inOrder(1, ['output_informations'], async () => 'sent');
  behind.catch(() => {});
  isEstablished = false;
  await inOrder(1, ['zone_informations'], async () => {
    // Answered inside the running change, as `isWholeNow` holds only until that ends. What waits
    // behind the answer then finds a change of everything at its panel and is refused. The new
    // change itself did not wait, because the first one of a new panel waits only for changes
    // without lists.
    answer();
    await expect(behind).rejects.toThrow('This panel was replaced meanwhile');
  });
});

test('what was pressed for the panel before holds up nobody, and is not sent to the one that has its place', async () => {
  const system = { panels: [{ serial_number: '00A0CAFE' }] };
  noteRead(system);
  providePanelServices({ hasBeenEstablished: () => true, systemOf: () => system as never });
  let answer = () => {};
  void inOrder(1, ['user_codes'], () => new Promise<void>((done) => (answer = done)));
  const behind = inOrder(1, ['user_codes'], async () => 'sent');
  behind.catch(() => {});
  system.panels[0].serial_number = '00A0BEEF';
  // `serialAt` goes by what was last read, so without this the new number would count as merely
  // typed, and the panel as the same.
  noteRead(system);
  expect(await inOrder(1, ['user_codes'], async () => 'sent')).toBe('sent');
  // By now the first change has begun and set `answer`; called any earlier, it could still be the
  // empty function.
  answer();
  await expect(behind).rejects.toThrow('This panel was replaced meanwhile');
});

test('what waits when the session ends is never done, and does not hold up the next user', async () => {
  const done: string[] = [];
  let end = () => {};
  void inOrder(1, undefined, () => new Promise<void>((over) => (end = over)));
  const waiting = inOrder(1, ['user_codes'], async () => void done.push('waited'));
  await wait(0);
  clearServices();
  await expect(waiting).rejects.toBe('STALE_STATE_CALL');
  await inOrder(1, ['user_codes'], async () => void done.push('next user'));
  // The change of the session before ends only now, after the next user's. What waited behind it
  // must not run even then.
  end();
  await wait(0);
  expect(done).toEqual(['next user']);
});

const TOM = { number: '0007', name: 'TOM' };
test.each<[string, Item, boolean]>([
  ['the same person, though they have another number there', { number: '0012', name: 'Tom' }, true],
  ['who has just got this name', { number: '0012', name: 'ANNA' }, true],
  ['somebody else', { number: '0012', name: 'UNA' }, false],
  ['somebody new, who may get the code of whoever is deleted', { name: 'NINA', isNew: true }, true],
])('after a change for several systems, on one of them that is awaited for: %s', async (_, item, isAwaited) => {
  const place = { panelId: 2, lists: ['user_codes'] as const };
  const names = [{ name: TOM.name }, { name: 'ANNA' }];
  // `areAboutOne` looks at `isNew` of the later place only, so the one given here does not make
  // UNA wait. NINA's does, though no name matches.
  const copying = whileChanging([{ ...place, items: names, isNew: true, isCopied: true }], () => wait(1));
  const earlier = await whileChanging([{ ...place, items: [item], isNew: item.isNew }], async (before) => before);
  expect(earlier.length > 0).toBe(isAwaited);
  await copying;
});
