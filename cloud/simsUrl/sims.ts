/*
 * Answers requests about SIMs, their plans, licences and carrier data from the records in
 * call.var.world; the module keeps no state of its own. A middleware first admits the account or a
 * session and checks the key in the query. The handlers then decide by licence, through mayUse or
 * mustUse, what a caller may see or change. Saves by a session must also pass mustChange before
 * changeSim runs, while the account skips those checks.
 */
import type { Dealer } from '@/common/api/dealers';
import type { CarrierQuestion, SimChange } from '@/common/api/sims';
import { PROPS } from '@/common/config/props';
import { notFound, refuse } from '../core/errors';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { dealers } from '../world/dealers/dealers';
import { connections, deviceInformation, isLost } from '../world/sims/carrier';
import { changeSim, describe, findSims, type StoredSim, logOf, ratePlansFor, textPlansFor } from '../world/sims/sims';

const service = routeGroup();

/** The service has only one account, which may do everything. */
const hasAccount = (call: Call) =>
  call.req.query('username') === PROPS.simsLogin && call.req.query('password') === PROPS.simsPassword;

/** Whether a licence belongs to a dealer for whom the caller works. */
function mayUse(call: Call, key: unknown): boolean {
  // The account passes before any dealer is looked up, so it may also use a key that belongs to no
  // dealer, or none at all.
  if (hasAccount(call)) return true;
  const { world, caller } = call.var;
  // Dealers without a licence must be left out first: a SIM without a licence asks with an
  // undefined key, and as text two undefined values would be equal. Comparing as text also lets a
  // key from the query match a licence stored as a number.
  const isTheirs = ({ id, velsor_license }: Dealer) =>
    Boolean(velsor_license) && String(velsor_license) === String(key) && caller.sees(id);
  return world.of(dealers).find(isTheirs) !== undefined;
}
function mustUse(call: Call, key: unknown): void {
  if (!mayUse(call, key)) throw refuse(403, 'This SIM or its licence is that of another dealer.');
}

/** Calls need the account, or a session, for which a server in between would add the account. */
service.use(async (call, next) => {
  // Staff sessions need no further right here. For other sessions must throws, which ends the call
  // before a handler runs.
  if (!hasAccount(call) && !call.var.caller.isStaff) call.var.caller.must('canViewSystems');
  const key = call.req.query('key');
  // The handlers for history and log rely on this check, because own compares the SIM only with
  // the key and not with the caller.
  if (key) mustUse(call, key);
  if (/\*\/\*/.test(call.req.header('accept') ?? '*/*')) throw refuse(406, 'An answer in JSON must be asked for.');
  await next();
});

/** The fields of a SIM that the service answers. */
const allFields = ({ identifier, iccid, imei, msisdn, carrier, status_type, license, ...more }: StoredSim) => {
  // Fields are picked by name, so others that a stored SIM holds, such as account_number, stay out
  // of the search.
  const { created_at, modem, rate_plan, rate_subplan } = more;
  return { identifier, iccid, imei, msisdn, carrier, status_type, license, created_at, modem, rate_plan, rate_subplan };
};

/** The fields of another dealer's SIM, which say little more than that it exists. */
const publicFields = ({ identifier, carrier, status_type, created_at }: StoredSim) => ({
  identifier,
  carrier,
  status_type,
  license: null,
  created_at,
});

service.get('/v2/sims/search', (call) => {
  // A SIM without a licence shows all its fields only to the account, since mayUse finds no dealer
  // for an undefined key.
  const found = findSims(call.var.world, call.req.query('sim_id') ?? '');
  return call.json({ sims: found.map((sim) => (mayUse(call, sim.license?.key) ? allFields(sim) : publicFields(sim))) });
});

/**
 * Taken from the second parameter of changeSim, so the two can not drift apart.
 */
type Change = Parameters<typeof changeSim>[1];

/**
 * Every save of a system updates the name and account of its SIM. Changing the plan needs the right to activate SIMs.
 */
function mustChange(call: Call, kind: Change, { iccid, key, rate_subplan }: Partial<SimChange>): void {
  const [sim] = findSims(call.var.world, String(iccid));
  // One of the two rights is enough for any change; the caller that comes back is then asked for
  // the stricter rights of the kind.
  const caller = call.var.caller.mustAny('canEditSystems', 'canAddSystems');
  // A stored plan of null becomes undefined, so leaving rate_subplan out for a SIM without a plan
  // is no change. Leaving it out for a SIM that has a plan differs from the stored value and needs
  // the right to activate.
  if (kind === 'deactivate') caller.must('canDeactivateCellular');
  else if (kind === 'activate' || rate_subplan !== (sim?.rate_subplan ?? undefined)) caller.must('canActivateCellular');
  // Both the licence that was sent and the one that holds the SIM now must be the caller's.
  // Otherwise a SIM could be taken from another dealer, or given to one.
  mustUse(call, key);
  if (sim?.license) mustUse(call, sim.license.key);
}

const change = (kind: Change) => async (call: Call) => {
  // The body is read once and serves both the check and the change. The check comes first, so a
  // refused change leaves the SIM as it was.
  const sent = await bodyOf<SimChange>(call);
  if (!hasAccount(call)) mustChange(call, kind, sent);
  return call.json(changeSim(call.var.world, kind, sent as SimChange));
};
service.post('/sims/activate', change('activate'));
service.post('/sims/modify', change('modify'));
service.post('/sims/deactivate', change('deactivate'));

/** Only the licence that holds the SIM can read its history. */
const own = (call: Call, number = '') =>
  findSims(call.var.world, number).find(({ license }) => license && String(license.key) === call.req.query('key'));

service.get('/sims/history', (call) => {
  const sim = own(call, call.req.query('meid'));
  // An unknown SIM, one under another licence and one without an account all get the same answer,
  // with status 200.
  if (!sim?.account) return call.json({ success: false });
  const { status_type: status, receiver_number, account_number } = sim;
  return call.json({ success: true, description: describe(sim, 'Activated'), status, receiver_number, account_number });
});
service.get('/sims/log', (call) => {
  const sim = own(call, call.req.query('id'));
  return call.json(sim ? logOf(sim) : []);
});

service.get('/v2/rate_plans', (call) => {
  const { identifier = '', hardware_model = '' } = call.req.query();
  return call.json(ratePlansFor(call.var.world, identifier, hardware_model));
});
service.get('/v1/text_plans', (call) => call.json(textPlansFor(call.var.world, call.req.query('identifier') ?? '')));

service.get('/licenses/find_by_dealer_code/:code', (call) => {
  const code = call.req.param('code');
  const dealer = call.var.world.of(dealers).find(({ dealer_code }) => String(dealer_code) === code);
  // An unknown code and a dealer whom the caller does not see give the same 404, so the answer
  // does not tell which codes exist.
  if (!dealer || (!hasAccount(call) && !call.var.caller.sees(dealer.id))) throw notFound();
  // A dealer without a licence is found all the same, and gets an empty list.
  return call.json(dealer.velsor_license ? [{ license: { key: dealer.velsor_license } }] : []);
});

/** Answers a question to the carrier about a device. The carrier's own errors have a special format. */
async function askCarrier<Question extends CarrierQuestion>(
  call: Call,
  answer: (number: string, question: Partial<Question>) => object,
) {
  const question = await bodyOf<Question>(call);
  const { device_identifier: number, device_identifier_kind: kind } = question;
  // Both the number and its kind must be there, before any SIM is looked up.
  if (!number || !kind) throw refuse(422, { device_identifier: ['needs its kind'] });
  // Ownership is checked before loss, so a session can not learn that another dealer's SIM is
  // lost. A number that matches no SIM passes the loop and goes on to the answer.
  for (const { license } of findSims(call.var.world, number)) mustUse(call, license?.key);
  if (!isLost(number)) return call.json(answer(number, question));
  return Response.json({ errors: { Code: 'X', Message: 'Not found' } }, { status: 404, statusText: 'Not Found' });
}
const CARRIER = '/v1/vadivu/device_service';
service.post(`${CARRIER}/get_device_information`, (call) =>
  askCarrier(call, (number) => ({ device_information: deviceInformation(call.var.world, number) })),
);
service.post(`${CARRIER}/get_device_connection_history`, (call) =>
  askCarrier<CarrierQuestion & { start_date: string; end_date: string }>(call, (number, { start_date, end_date }) => {
    // One sum tests both days, since NaN in either makes the sum NaN. A missing day becomes the
    // text "undefined", which does not parse either, so both values are present below.
    if (Number.isNaN(Date.parse(`${start_date}`) + Date.parse(`${end_date}`)))
      throw refuse(422, { start_date: ['is no day'] });
    const device_connection_event = connections(call.var.world, number, start_date!, end_date!);
    return { device_connection_history: { device_connection_event } };
  }),
);

export default service;
