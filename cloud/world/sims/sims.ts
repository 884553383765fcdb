import type { RatePlan, Sim, SimAnswer, SimChange, SimLogLine, TextPlan } from '@/common/api/sims';
import { isCommunicator, isZNL } from '@/common/config/panel-models';
import { makeSwitch, switches } from '../../core/switches';
import type { World } from '../../core/world';
import { dealers } from '../dealers/dealers';
import { customers } from '../people/customers';
import { FIRST_NUMBER, simOf } from './sim-numbers';
import { isCellular, type System, systems } from '../systems/systems';

/** Panels with an older modem, whose network will soon be switched off. */
const CDMA = [5008, 5009, 5019];
const GSM = [6244, 6344, 6444, 6544, 6644, 6744, 6844, 6944];
/** The dealer's unused modems, by the last digits of their SIM number. */
export const ON_SHELF = [9001, 9002];
const SHELF_SIMS = ON_SHELF.map((number) => simOf(number, 'V').iccid);

/** The network technology of a cellular panel's modem. */
export function radioOf({ id, panels: [panel] }: System): 'LTE' | 'CDMA' | 'GSM' {
  if (CDMA.includes(id) || SHELF_SIMS.includes(panel?.sim_identifier ?? '')) return 'CDMA';
  return GSM.includes(id) ? 'GSM' : 'LTE';
}
export const isNotLte = (system: System): boolean => system.panels.some(isCellular) && radioOf(system) !== 'LTE';
/** The SIM of this panel accepts no other plan. */
const FIXED_PLAN = 5010;

/** The carrier's own names for its plans. The dealer's plan is stored beside them. */
const CARRIER_PLANS = { V: '307V', A: '107', F: '107' };
const PLANS = {
  full: ['313', '315', '323', '317', 'Backup'],
  small: ['ZNL'],
  communicator: ['SkyvaneV'],
  firstNet: ['FIRSTNET PRIMARY', 'FIRSTNET BACKUP', 'FIRSTNET FIRE'],
};
const plansOf = (model: string): string[] =>
  PLANS[isZNL(model) ? 'small' : isCommunicator(model) ? 'communicator' : 'full'];

/** A SIM as the service stores it, with its history. */
export interface StoredSim extends Sim {
  readonly iccid: string;
  account: string;
  name: string;
  receiver_number: string;
  account_number: string;
  log: { at: number; what: string }[];
  /** The reason for which the next change will be refused. */
  refuses?: string;
  readonly hasFixedPlan?: boolean;
  /** How many seconds each change takes. */
  readonly slow?: number;
  readonly hasNoPlans?: boolean;
}

const NAMES = { V: 'Verizon', A: 'AT&T', F: 'FirstNet' };
const networkOf = (iccid: string): keyof typeof NAMES =>
  iccid.startsWith('891480') ? 'V' : iccid.startsWith('89011') ? 'F' : 'A';

function make(world: World, iccid: string, own: Partial<StoredSim>): StoredSim {
  const network = networkOf(iccid);
  const n = iccid.slice(-6);
  const isTelit = network === 'V' && Number(n) % 2 === 1;
  return {
    identifier: iccid,
    iccid,
    imei: `${isTelit ? '355155080' : '866425030'}${n}`,
    msisdn: null,
    carrier: NAMES[network],
    status_type: 'inactive',
    license: null,
    created_at: world.daysAgo(400),
    modem: { standard: { name: 'LTE' } },
    rate_plan: null,
    rate_subplan: null,
    account: '',
    name: '',
    receiver_number: '',
    account_number: '',
    log: [],
    ...own,
  };
}

/** The active SIM of a system, if it has one. */
export function simIn(world: World, system: System): StoredSim[] {
  const [panel] = system.panels;
  if (!panel?.sim?.iccid || !isCellular(panel)) return [];
  const { iccid } = panel.sim;
  const dealer = world.of(dealers).get(world.of(customers).get(system.customer_id)?.dealer_id);
  const sim = make(world, iccid, {
    msisdn: panel.sim.msisdn,
    status_type: 'active',
    license: { key: dealer?.velsor_license ?? '' },
    created_at: system.created_at,
    rate_plan: CARRIER_PLANS[networkOf(iccid)],
    rate_subplan: `${plansOf(panel.hardware_model ?? '')[0]}-T0`,
    account: `${panel.account_prefix}-${panel.account_number}`,
    name: system.name,
    receiver_number: String(panel.account_prefix),
    account_number: String(panel.account_number),
    ...(isNotLte(system) && { imei: null, modem: { standard: { name: '3G' } } }),
    hasFixedPlan: system.id === FIXED_PLAN,
  });
  return [sim];
}

function* seed(world: World): Iterable<StoredSim> {
  for (const system of world.of(systems)) {
    // This system was added by a user, so its SIM may not be active yet.
    if (Date.parse(system.created_at) <= world.start) yield* simIn(world, system);
  }
  const own = { license: { key: '12' } };
  const first = (network: keyof typeof FIRST_NUMBER, n: string) => `${FIRST_NUMBER[network]}${n}`;
  yield make(world, '89148000000000078901', { ...own, msisdn: '5035550178', imei: '866425030008901' });
  yield make(world, first('V', '0003'), { ...own, refuses: 'Device blocked by carrier' });
  yield make(world, first('V', '0004'), { license: { key: '4123' }, status_type: 'active' });
  const pending = make(world, first('A', '0005'), { ...own, status_type: 'active-pending' });
  world.clock.after(120, () => {
    pending.status_type = 'active';
  });
  yield pending;
  yield make(world, first('F', '0006'), { ...own, slow: 240 });
  yield make(world, first('V', '0007'), { ...own, status_type: 'active', rate_subplan: '313-T1' });
  yield make(world, first('V', '0007'), {
    ...own,
    status_type: 'active-pending',
    created_at: world.daysAgo(10),
  });
  yield make(world, first('V', '0008'), { ...own, hasNoPlans: true });
}

/** All SIMs that the service knows. The same number can be in several records. */
export const sims = (world: World): StoredSim[] => [...seed(world)];

export const findSims = (world: World, number: string): StoredSim[] =>
  number ? world.of(sims).filter((sim) => [sim.iccid, sim.imei, sim.msisdn].includes(number)) : [];

const rate = (value: string): RatePlan => ({ rate_plan: { value, display: value } });
export function ratePlansFor(world: World, number: string, model: string): RatePlan[] {
  const [sim] = findSims(world, number);
  if (sim?.hasNoPlans) return [];
  if (sim && networkOf(sim.iccid) === 'F') return PLANS.firstNet.map(rate);
  return plansOf(model).map(rate);
}
export const textPlansFor = (world: World, number: string): TextPlan[] =>
  findSims(world, number)[0]?.hasNoPlans
    ? []
    : ['0', '1', '2'].map((value) => ({ text_plan: { value, display: value === '0' ? 'None' : `Package ${value}` } }));

const CHANGES = {
  activate: { pending: 'active-pending', ends: 'active', word: 'Activated' },
  modify: { pending: 'active-pending', ends: 'active', word: 'Changed' },
  deactivate: { pending: 'inactive-pending', ends: 'inactive', word: 'Deactivated' },
};

/** Changes a SIM for the dealer with the given licence. If the carrier refuses, that is returned as an answer. */
export function changeSim(world: World, kind: keyof typeof CHANGES, sent: SimChange): SimAnswer {
  const number = String(sent.iccid ?? '');
  let [sim] = findSims(world, number);
  const refused = (error_message: string) => ({ success: false, error_message });
  if (!sent.key) return refused('A licence is needed');
  if (!sim) {
    if (kind !== 'activate' || !/^89\d{18}$/.test(number)) return refused('This SIM is not known');
    sim = make(world, number, {});
    world.of(sims).push(sim);
  }
  if (sim.status_type !== 'inactive' && sim.license && String(sim.license.key) !== String(sent.key))
    return refused('This SIM is active under another licence');
  if (sim.refuses) return refused(sim.refuses);
  if (sim.hasFixedPlan && kind === 'modify' && sent.rate_subplan !== sim.rate_subplan)
    return refused('This SIM takes no other plan');
  if (kind === 'activate' && !sent.rate_subplan) return refused('A rate plan is needed');

  const { pending, ends, word } = CHANGES[kind];
  Object.assign(sim, {
    license: { key: sent.key },
    status_type: pending,
    account: `${sent.receiver}-${sent.account}`,
    name: sent.name,
    receiver_number: String(sent.receiver),
    account_number: String(sent.account),
    ...(kind !== 'deactivate' && { rate_subplan: sent.rate_subplan, rate_plan: CARRIER_PLANS[networkOf(sim.iccid)] }),
  });
  sim.msisdn ??= `50355502${sim.iccid.slice(-2)}`; // a new SIM gets its phone number now
  sim.log.push({ at: world.clock.now(), what: word });
  world.clock.after(sim.slow ?? 63, () => {
    if (sim.status_type === pending) sim.status_type = ends;
  });
  return { success: true };
}

/** A line of a SIM's history. The account and the panel's name are in angle brackets. */
export const describe = (sim: StoredSim, what: string): string =>
  `${what} <${sim.account}> <${sim.account_number}-${sim.name}>`;
export const logOf = (sim: StoredSim): SimLogLine[] =>
  sim.log.map(({ what }) => ({ result: { description: describe(sim, what) } }));

switches.sim = makeSwitch(
  'Ends a pending change of a SIM, or sets its status. "refuse" makes its next change fail.',
  { number: 'text', status: 'text' },
  (world, { number = '', status }) => {
    for (const sim of findSims(world, number)) {
      if (status === 'refuse') sim.refuses = 'Refused by the carrier';
      else sim.status_type = status || sim.status_type.replace('-pending', '');
    }
  },
);
