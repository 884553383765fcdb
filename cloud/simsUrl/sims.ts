import type { SimChange } from '@/common/api/sims';
import { PROPS } from '@/common/config/props';
import { notFound, refuse } from '../core/errors';
import { bodyOf, type Call, family } from '../access/service';
import { dealers } from '../world/dealers/dealers';
import { changeSim, describe, findSims, type KeptSim, logOf, ratePlansFor, textPlansFor } from '../world/sims/sims';

const service = family();

/** The one account of the service goes with every request; nobody is signed in here. */
service.use(async (call, next) => {
  const { username, password } = call.req.query();
  if (username !== PROPS.simsLogin || password !== PROPS.simsPassword) throw refuse(401, 'This account is not known.');
  if (/\*\/\*/.test(call.req.header('accept') ?? '*/*')) throw refuse(406, 'An answer in JSON must be asked for.');
  await next();
});

/** What the service tells of a SIM. */
const shown = ({ identifier, iccid, imei, msisdn, carrier, status_type, license, ...more }: KeptSim) => {
  const { created_at, modem, rate_plan, rate_subplan } = more;
  return { identifier, iccid, imei, msisdn, carrier, status_type, license, created_at, modem, rate_plan, rate_subplan };
};

service.get('/v2/sims/search', (call) => {
  const found = findSims(call.var.world, call.req.query('sim_id') ?? '');
  return call.json({ sims: found.map(shown) });
});

const change = (kind: Parameters<typeof changeSim>[1]) => async (call: Call) =>
  call.json(changeSim(call.var.world, kind, (await bodyOf<SimChange>(call)) as SimChange));
service.post('/sims/activate', change('activate'));
service.post('/sims/modify', change('modify'));
service.post('/sims/deactivate', change('deactivate'));

/** The past is told to the licence that holds the SIM. */
const own = (call: Call, number = '') =>
  findSims(call.var.world, number).find(({ license }) => license && String(license.key) === call.req.query('key'));

service.get('/sims/history', (call) => {
  const sim = own(call, call.req.query('meid'));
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
  if (!dealer) throw notFound();
  return call.json(dealer.velsor_license ? [{ license: { key: dealer.velsor_license } }] : []);
});

export default service;
