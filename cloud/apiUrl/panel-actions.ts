/*
 * Answers requests that make a panel act: running tests, resetting sensors, updating modem
 * firmware and showing or clearing keypad texts. The handlers check the caller's rights and find
 * the system through the caller, then give `reach` a number of seconds and a closure with the
 * change, so the change happens as a job and not while the request is being checked. The two
 * reads, firmware on offer and a user's codes, skip `reach` and answer at once.
 */
import { notFound, refuse } from '../core/errors';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { textOf } from '../panels/memory';
import { panelOf } from '../panels/panels';
import { beginTest, canTest, endTest } from '../world/panels/panel-tests';
import { keypads } from '../world/panels/keypads';
import { MODEM_FIRMWARE } from '../world/systems/firmware';
import { isCellular } from '../world/systems/systems';
import { offeredTo, firmwareAnswer } from '../world/systems/updates';
import { reach } from './reach';

const service = routeGroup();
const PATH = '/v2/panels/:panel';

// ---- Tests and small commands ---------------------------------------------------------------------------------------

const TESTS = ['communication_test', 'walk_test', 'zwave_test', 'zwave_optimize'];
service.post(`${PATH}/:test/:method{begin|end}`, async (call, next) => {
  const { test, method } = call.req.param();
  // A name that is not in the list is passed on rather than refused, so another route of the same
  // shape can still answer it.
  if (!TESTS.includes(test)) return next();
  const { world, caller } = call.var;
  const system = caller.must('canRunPanelTests').system(call.req.param('panel'));
  if (!canTest(system)) throw refuse(422, 'The firmware of this panel has no tests.');
  const body = await bodyOf(call);
  return reach(call, system, 2, () =>
    method === 'begin' ? beginTest(world, system.id, test, body) : endTest(world, system.id),
  );
});

const command = (call: Call) => call.var.caller.system(call.req.param('panel'));
service.post(`${PATH}/reset_sensors`, (call) => {
  call.var.caller.must('canViewSensorReset');
  const system = command(call);
  return reach(call, system, 2, () => {
    const panel = panelOf(call.var.world, system.id);
    // Without a panel the list is empty and the job ends with nothing changed. Zones whose status
    // is 'O' keep it; the others are set to 'N'.
    for (const { number } of panel?.own.list('zone_informations') ?? [])
      if (panel?.statusOf(number) !== 'O') panel?.setStatus(number, 'N');
  });
});
service.post(`${PATH}/modem_firmware/update`, (call) => {
  call.var.caller.must('canUpdateModemFirmware');
  const system = command(call);
  // Checked before the job starts, because the closure below writes to `panels[0]` without looking
  // again.
  if (!system.panels[0] || !isCellular(system.panels[0])) throw refuse(422, 'This panel has no cellular modem.');
  return reach(call, system, 2, () => {
    system.panels[0].cell_modem_firmware = MODEM_FIRMWARE;
  });
});
// Two addresses with two endings make four routes. Without a keypad in the address, `keypad`
// becomes 'all'.
for (const path of ['keypads/:keypad/:type{banner|message}', 'keypads/:type{banner|message}'])
  for (const end of ['', '/clear'])
    service.post(`${PATH}/${path}${end}`, async (call) => {
      const { world, caller } = call.var;
      const system = command(call);
      caller.must('canSendClearHarbrookBanner');
      const { keypad = 'all', type }: Record<string, string> = call.req.param();
      const text = textOf((await bodyOf(call))[type]);
      if (!text) throw refuse(422, { [type]: ['is missing'] });
      return reach(call, system, 2, () => {
        const shown = world.of(keypads);
        // The text is part of the key, as in `5013 all banner HELLO`. Clearing therefore needs the
        // same keypad, type and text that were sent, which is why an empty text is refused for
        // `/clear` too. Sending the same text again replaces the entry and its time.
        const place = `${system.id} ${keypad} ${type} ${text}`;
        if (end) shown.delete(place);
        else shown.set(place, { panel: system.id, keypad, type, text, at: new Date(world.clock.now()).toISOString() });
      });
    });

service.get(`${PATH}/available_firmwares`, (call) =>
  call.json(offeredTo(command(call)).map((firmware) => ({ panel_firmware: firmwareAnswer(call.req.url, firmware) }))),
);

// ---- Codes ----------------------------------------------------------------------------------------------------------

service.get('/v2/parts_catalog/:key/details', (call) => {
  const { world, caller } = call.var;
  // `AB-5001-3` gives system 5001 and user 3. If the key has another form, `panelId` stays
  // undefined and the answer is 404.
  const [, panelId, user] = /^[A-Za-z]{2}-(\d+)-(\d+)$/.exec(call.req.param('key')) ?? [];
  if (!panelId) throw notFound();
  const system = caller.system(panelId);
  // The right is checked for the dealer who owns the system's customer, so the system has to be
  // found first.
  caller.must('canRevealUserCodes', caller.customer(system.customer_id).dealer_id);
  const codes = panelOf(world, system.id)?.codesOf(user);
  if (!codes) throw notFound();
  return call.json({ detail: { part_num: codes.code, model_num: codes.user_pin } });
});

export default service;
