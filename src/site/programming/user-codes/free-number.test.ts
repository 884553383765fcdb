/*
 * Plays a race for a user number against the test cloud: the editor opens a new user, somebody
 * else takes the number, and saving must still succeed.
 */
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { programmingCloud } from '@/common/programming/testing';
import { alerts } from '@/common/ui/alerts';
import { atPlace, form, hasRead } from '@/two-people/play';
import { expect, test } from 'vitest';
import { type ProgrammingSession, SESSION } from '../session/session';
import { useUserCodeEditor } from './user-code-editor';

test('if somebody got the next free number at the keypad, a new user gets the one after it without a word', async () => {
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(5013, ['user_codes', 'profiles', 'area_informations', 'system_options']);
  const controlSystem = ControlSystemsService.systemOf(5013)!;
  const session = { panel, entry: controlSystem.panel, controlSystem, changes: new Map() };
  const editor = atPlace(
    'app.panel_programming.user_codes_new',
    { customer_id: '2002', panel_id: '5013' },
    () => useUserCodeEditor(form),
    (app) => app.provide(SESSION, session as unknown as ProgrammingSession),
  );
  await hasRead(editor.reading);
  const user = Object.assign(editor.reading.value!, { name: 'GUARD', code: '4004' });
  const number = Number(user.number);
  // Takes exactly the number that the open editor holds. The first sending then fails,
  // `takeFreeNumber` finds another number, and the editor sends again.
  await turn('panel', { id: 5013, memory: { user_codes: { [number]: { name: 'NEIGHBOUR', code: '4711' } } } });
  expect(await editor.save()).toBe(true);
  // The order matters: GUARD comes after NEIGHBOUR, so nobody was overwritten.
  expect(panel.user_codes!.slice(-2)).toMatchObject([{ name: 'NEIGHBOUR' }, { name: 'GUARD' }]);
  // Comparing the whole list of alerts also proves that the failed first attempt was not reported.
  expect(alerts.map(({ text }) => text)).toEqual(['Successfully saved user code']);
});
