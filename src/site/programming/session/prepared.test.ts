/*
 * Checks that programming prepared in the cloud before a panel is installed reaches it later. The
 * helpers play the course of events: prepare creates an offline system, add fills its lists,
 * install brings the panel online, and held reads the panel's own memory. In between, a test loads
 * the panel anew for each person or screen that takes part, so that they share only what was
 * saved. Some tests let a call fail or forbid the connection.
 */
import { transport } from '@/common/api/http';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { isAlwaysOnline, isPreProgrammable, isProgrammable, modelsThat } from '@/common/config/panel-models';
import { agreeToAll } from '@/common/connections/testing';
import { panelServices, providePanelServices } from '@/common/programming/panel-services';
import type { Panel } from '@/common/programming/panel';
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { afterEach, expect, test, vi } from 'vitest';
import { forceSendAllProgramming, sendAllProgramming } from './sending';

const CUSTOMER = 2010;
const SYSTEMS = `apiUrl/v2/customers/${CUSTOMER}/control_systems`;
/**
 * A copy of the services, put back after each test, because the last test replaces one that all
 * tests share.
 */
const given = { ...panelServices };
afterEach(() => providePanelServices(given));

async function prepare(hardware_model: string) {
  const cloud = await programmingCloud();
  const save = async (method: string, path: string, entry: object) => {
    const body = { control_system: { name: 'Attic', panels_attributes: [entry] } };
    return (await cloud.me(method, path, body)).data.control_system.id;
  };
  // The system begins offline and without a serial number. Only a model that can be programmed
  // beforehand already has a version.
  const id: number = await save('POST', SYSTEMS, {
    hardware_model,
    software_version: isPreProgrammable(hardware_model) ? '212' : null,
    comm_type: 'persistent',
    account_prefix: 1,
    account_number: 77,
    remote_key: 'OLD',
    online: false,
  });

  /** Simulates the installation: the panel goes online, and the first call that needs it makes the connection. */
  async function install(): Promise<void> {
    // The account number changes from 77 to 78 and the key from "OLD" to "KEY", so the values that
    // were prepared no longer fit.
    await save('PUT', `${SYSTEMS}/${id}`, {
      serial_number: '00A0BEEF',
      account_number: 78,
      remote_key: 'KEY',
      online: true,
    });
    // The record was changed by a direct call, past the app's own services, so they have to fetch
    // the system again.
    await ControlSystemsService.getControlSystem(id, CUSTOMER);
    agreeToAll();
  }
  /** What the panel itself has stored. */
  async function held(concept: string): Promise<Item[]> {
    // Reads the memory of the simulated panel and not the cloud's lists, which would contain the
    // prepared items even if nothing had been sent.
    const { data } = await cloud.call('GET', `console/memory?panel=${id}`);
    return data.filter((one: Item) => one.concept === concept).map(({ fields }: Item) => fields);
  }
  return { ...cloud, id, install, held };
}

/**
 * One item for each list, with the fields by which it is recognized on the panel. A favorite
 * schedule is recognized by its time, as it gets no name here.
 */
const ADDED: Partial<Record<ConceptKey, Item>> = {
  zone_informations: { name: 'PANTRY' },
  output_informations: { name: 'GATE' },
  device_informations: { name: 'BACK DOOR' },
  user_codes: { name: 'ANNA', code: '4711' },
  profiles: { name: 'STAFF' },
  time_schedules: { name: 'OPENING' },
  favorite_schedules: { mon_a_time: '2000-01-01T08:00:00Z' },
};
/**
 * Set on the new items, too, but kept apart, so that the comparison with ADDED does not include
 * them.
 */
const SERIALS: typeof ADDED = {
  zone_informations: { wireless: 'Y', serial_no: '02001234' },
  output_informations: { serial_num: '15201234' },
  device_informations: { serial_num: '14001234' },
};

async function add(panel: Panel): Promise<ConceptKey[]> {
  // Lists that the model lacks are left out. The answer tells the test which ones to expect on the
  // panel.
  const known = (Object.keys(ADDED) as ConceptKey[]).filter((concept) => panel.itemsAvailable(concept));
  // One after the other, as each new item is awaited before the next is begun.
  for (const concept of known) Object.assign(await panel.newItem(concept, true), ADDED[concept], SERIALS[concept]);
  return known;
}

test.each(modelsThat((model) => isProgrammable(model) && !isAlwaysOnline(model)))(
  'everything prepared for a %s reaches the panel, whatever screen sends it',
  async (model) => {
    const { id, loadPanel, install, held, writes } = await prepare(model);
    const desk = await loadPanel(id);
    const known = await add(desk);
    // With an empty list, the loop below would check nothing and the test would pass.
    expect(known.length).toBeGreaterThan(2);
    await desk.saveProgramming();

    await install();
    // This panel is loaded with its options only, like a screen that needs no more. The prepared
    // lists have to come from what was saved.
    await forceSendAllProgramming(await loadPanel(id, ['system_options']));
    for (const concept of known) expect(await held(concept)).toContainEqual(expect.objectContaining(ADDED[concept]));
    // The connection has just set these.
    expect(writes().filter((call) => /communication|remote_options/.test(call))).toEqual([]);
  },
);

test('what a colleague has prepared also reaches the panel, whoever connects it', async () => {
  const { id, loadPanel, install, held } = await prepare('ZN40');
  const desk = await loadPanel(id);
  await add(desk);
  await desk.saveProgramming();

  // Both are loaded before the colleague saves, so mine does not know the name "ATTIC".
  const [mine, theirs] = [await loadPanel(id), await loadPanel(id)];
  theirs.zone_informations![0].name = 'ATTIC';
  await theirs.saveProgramming();
  await install();
  // Only the serial number is changed here. Sending must add it to the colleague's name instead of
  // writing the older name back.
  mine.zone_informations![0].serial_no = '02005678';
  await sendAllProgramming(mine);
  // A list of one also proves that the zone was not created twice.
  expect(await held('zone_informations')).toMatchObject([{ name: 'ATTIC', serial_no: '02005678' }]);
});

test('an account number that is sent to a new panel is saved in its record, too, by which its alarms are found', async () => {
  const { id, me, loadPanel, install, held } = await prepare('ZN40');
  await install();
  const panel = await loadPanel(id);
  // The installation has set 78, so 4321 can come only from this sending.
  panel.communication!.acct_num = '4321';
  await sendAllProgramming(panel);
  expect(await held('communication')).toMatchObject([{ acct_num: '4321' }]);
  const { data } = await me('GET', `apiUrl/v2/control_systems/${id}`);
  // The record has the account number as a number, the panel's programming as text.
  expect(data.control_system.panels[0].account_number).toBe(4321);
});

// Two calls of the first connection, found by the end of their path: one refreshes the zones, the
// other sends a user code.
test.each(['zone_informations/refresh', 'user_codes'])(
  'if %s failed during the first connection, the next send adds what is missing, after a question',
  async (path) => {
    const { id, loadPanel, install, held } = await prepare('ZN40');
    const desk = await loadPanel(id);
    await add(desk);
    await desk.saveProgramming();

    await install();
    const panel = await loadPanel(id);
    // An edit made after the installation, which must survive the failure together with what was
    // prepared.
    panel.user_codes![0].name = 'ANNA BELL';
    const { send } = transport;
    let hasFailed = false;
    // Only the first POST with this path fails. All other calls, and its own repetition, go
    // through.
    transport.send = (request) => {
      if (hasFailed || request.method !== 'POST' || !new URL(request.url).pathname.endsWith(path)) return send(request);
      hasFailed = true;
      return Promise.resolve(new Response('', { status: 500 }));
    };
    // The rejection is a plain text and not an Error, hence toBe instead of toThrow.
    await expect(sendAllProgramming(panel)).rejects.toBe('STALE_STATE_CALL');
    expect(alerts.at(-1)).toMatchObject({ type: 'error', stays: true, action: { label: 'Send Again' } });
    // The rest would bring back whoever is deleted before.
    const deleting = panel.deleteItem('user_codes', panel.user_codes![0], false);
    await expect(deleting).rejects.toThrow('Send or discard the rest first');
    // The first question is answered with no, any later one with yes.
    const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValueOnce(false).mockResolvedValue(true);
    // After the no, sending is rejected as before. The next call asks again and goes through.
    await expect(sendAllProgramming(panel)).rejects.toBe('STALE_STATE_CALL');
    await sendAllProgramming(panel);
    expect(confirm.mock.lastCall![0]).toBe('Send Everything Again?');
    confirm.mockRestore();
    // One zone and one user show that sending everything again has not doubled what had already
    // arrived.
    expect(await held('zone_informations')).toMatchObject([{ name: 'PANTRY' }]);
    expect(await held('user_codes')).toMatchObject([{ name: 'ANNA BELL', code: '4711' }]);
  },
);

test('prepared items can be deleted before there is a panel', async () => {
  const { id, loadPanel } = await prepare('ZN40');
  const panel = await loadPanel(id);
  await add(panel);
  await panel.saveProgramming();
  // Any attempt to connect would now fail, so a deletion that succeeds has managed without the
  // panel.
  providePanelServices({ ensureConnectionReady: () => Promise.reject(new Error('There is no panel yet')) });
  await panel.deleteItem('zone_informations', panel.zone_informations![0]);
  // Loaded anew, because the list in the first panel would not show whether the cloud has deleted
  // the zone.
  expect((await loadPanel(id)).zone_informations).toEqual([]);
});
