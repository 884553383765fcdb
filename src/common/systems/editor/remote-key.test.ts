/*
 * Follows a remote key from the form to the panel's programming and to the system's record. Most
 * tests type a key, save, and compare both places by keys(), whose first value is the programming
 * and whose second is the record. A connected panel has to take the key before the record does, so
 * the tests let the panel refuse it, be offline or have another key than its record. The last two
 * make sure that a refresh saves the system without a key that is only typed.
 */
import { transport } from '@/common/api/http';
import type { Form } from '@/common/forms/form';
import { settle } from '@/common/programming/sending/changes';
import { sendSettled } from '@/common/programming/sending/send';
import { atOnce } from '@/common/programming/sending/turns';
import { programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import { expect, test } from 'vitest';
import { effectScope } from 'vue';
import { sendAll } from '../connect-prepared';
import { openSystem } from '../testing';
import { useControlSystemEditor } from './editor';

/** The editor of a system, and the key that its panel, the cloud's copy of it and its record have. */
async function open(id: number, customerId: number) {
  const cloud = await programmingCloud();
  useRouter({ current: { value: { params: {} } } });
  await openSystem(id, customerId);
  // Stands in for a real form. Its check() agrees to everything, so no rule of a field can stop a
  // save here.
  const form = { dirty: false, edits: () => [], pristine() {}, set() {}, control() {}, check: () => true };
  // The scope owns the effects of the editor, as no component is mounted that could.
  const editor = effectScope().run(() => useControlSystemEditor(form as never as Form))!;
  async function keys(): Promise<unknown[]> {
    const { data: memory } = await cloud.call('GET', `console/memory?panel=${id}`);
    const own = memory.find(({ concept }: { concept: string }) => concept === 'remote_options');
    const { data } = await cloud.me('GET', `apiUrl/v2/control_systems/${id}`);
    return [own.fields.crypt_key, data.control_system.panels[0].remote_key];
  }
  alerts.length = 0;
  return { cloud, editor, keys };
}
const texts = () => alerts.map(({ text }) => text);

test('a new remote key reaches the panel with the save, and stays there when all programming is sent', async () => {
  const { cloud, editor, keys } = await open(5013, 2002);
  editor.panel.remote_key = 'NEW1';
  expect(await editor.saveAndStay()).toBe(true);
  expect([await keys(), texts()]).toEqual([['NEW1', 'NEW1'], []]);
  const panel = await cloud.loadPanel(5013);
  // Sends everything, changed or not. If the cloud's copy still had the old key, this would put it
  // back into the panel.
  await sendAll(panel, () => sendSettled(panel, settle(panel, [], { isForced: true }), atOnce));
  expect(await keys()).toEqual(['NEW1', 'NEW1']);
});

test('if the panel refuses its new key, the cloud goes on with the old one, and the next save tries again', async () => {
  const { cloud, editor, keys } = await open(5013, 2002);
  Object.assign(editor.controlSystem, { name: 'Barn' }).panel!.remote_key = 'NEW1';
  // The code is not the one for a wrong key in the record, so changeKey does not save the key and
  // tells the user instead. The name was saved before that, hence the true below.
  await cloud.turn('jobs', { id: 5013, result: 'error', code: '-1' });
  expect(await editor.saveAndStay()).toBe(true);
  expect([await keys(), texts()]).toEqual([
    ['K5013', 'K5013'],
    [expect.stringContaining('may still have its old remote key')],
  ]);
  // The refused key is still typed and still differs from the record, so this save sends it again.
  await editor.saveAndStay();
  expect(await keys()).toEqual(['NEW1', 'NEW1']);
});

test('a wrong key in the record can be corrected, though the panel can not be reached with it', async () => {
  const { cloud, editor, keys } = await open(5013, 2002);
  await cloud.turn('panel', { id: 5013, memory: { remote_options: { 0: { crypt_key: 'KEYPAD' } } } });
  editor.panel.remote_key = 'KEYPAD';
  // The first job fails with the code that isRecordWrong looks for. changeKey then saves the key
  // to the record and sends it a second time, which succeeds, so nothing is told.
  await cloud.turn('jobs', { id: 5013, result: 'error', code: '2' });
  await editor.saveAndStay();
  expect([await keys(), texts()]).toEqual([['KEYPAD', 'KEYPAD'], []]);
});

test('an offline panel gets its new key when it is back, and the user hears that', async () => {
  const { cloud, editor, keys } = await open(5005, 2001);
  const [old] = await keys();
  editor.panel.remote_key = 'NEW1';
  await editor.saveAndStay();
  // The record has the new key at once, while the panel's programming keeps the old one until the
  // panel is online.
  expect([await keys(), texts()]).toEqual([[old, 'NEW1'], [expect.stringContaining('until it is back')]]);
  await cloud.turn('panel', { id: 5005, state: 'online' });
  expect(await keys()).toEqual(['NEW1', 'NEW1']);
});

test('reading the zones of a panel does not send it a key that is only typed', async () => {
  const { editor, keys } = await open(5013, 2002);
  editor.panel.remote_key = 'HALF';
  // The refresh saves the system, but takeWithoutKey puts the stored key in place of HALF in what
  // it sends.
  expect(await editor.refreshZones()).toBe(true);
  expect([await keys(), editor.panel.remote_key]).toEqual([['K5013', 'K5013'], 'HALF']);
});

test('who refreshes the zones during a save of this system saves no more than was typed by then', async () => {
  const { cloud, editor, keys } = await open(5013, 2002);
  const { controlSystem, panel } = editor;
  const { send } = transport;
  let arrive = () => {};
  const arrived = new Promise<void>((done) => (arrive = done));
  transport.send = async (request) => {
    // Holds back the first save, so that the refresh and more typing fall into the time while it
    // is under way.
    if (request.method === 'PUT') await arrived;
    return send(request);
  };
  controlSystem.name = 'Barn';
  const saving = controlSystem.save();
  controlSystem.billing_information = 'PO 1';
  panel.remote_key = 'HALF';
  const refreshing = editor.refreshZones();
  // Gives the refresh time to take its values. Barnho is typed after that and must not be stored.
  await new Promise((done) => setTimeout(done));
  controlSystem.name = 'Barnho';
  arrive();
  await Promise.all([saving, refreshing]);
  const { control_system: stored } = (await cloud.me('GET', 'apiUrl/v2/control_systems/5013')).data;
  expect([stored.name, stored.billing_information, await keys()]).toEqual(['Barn', 'PO 1', ['K5013', 'K5013']]);
  expect([controlSystem.name, panel.remote_key]).toEqual(['Barnho', 'HALF']);
});
