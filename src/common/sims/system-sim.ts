import type { OnProgress } from '@/common/api/job-service';
import type { RatePlan, SimAnswer, SimChange, SimHistory, SimLogLine, TextPlan } from '@/common/api/sims';
import { isUnanswered } from '@/common/api/http';
import { saveEdits } from '@/common/api/save-edits';
import { isSetUpBySim, isZNFamily, isZNLPlus } from '@/common/config/panel-models';
import { log } from '@/common/lib/log';
import { ungrouped } from '@/common/lib/numbers';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { reactive } from 'vue';
import { type Account, holderIn, isNamed, isUnderOtherAccount, nameIn } from './registration';
import { type FoundSim, isOwn, type LicenceKey, SimManagementService } from './sim-management-service';

/** Numbers in the record that were replaced by a look-up, and not typed by the user. */
export type FoundNumbers = Partial<Record<'sim_identifier' | 'comm_address', { from?: string | null; to: string }>>;

interface Numbers {
  sim_identifier?: string | null;
  comm_address?: string | null;
  found_numbers?: FoundNumbers;
}
export function putFound(panel: Numbers, field: keyof FoundNumbers, to: string): void {
  const { [field]: shown, found_numbers: found } = panel;
  if (shown === to) return;
  const from = found?.[field]?.to === shown ? found?.[field]?.from : shown;
  Object.assign(panel, { [field]: to, found_numbers: { ...found, [field]: { from, to } } });
}
/** The number as it was before a look-up has replaced it. */
export function asTyped(panel: Numbers, field: keyof FoundNumbers, shown: string | null | undefined) {
  const found = panel.found_numbers?.[field];
  return found?.to === shown ? found?.from : shown;
}

/** The fields of a system that the look-up of its SIM reads and writes. */
export interface SystemWithSim {
  name?: string | null;
  isNew?: boolean;
  panel_index: number;
  panels: (Numbers & {
    account_prefix?: number | string | null;
    account_number?: number | string | null;
    hardware_model?: string | null;
    programming_type?: string | null;
    sim_carrier?: string | null;
    modem_standard?: string | null;
  })[];
}

/** The SIM of a system: the cellular service's data, and the user's choices. */
export interface SimState extends Partial<FoundSim> {
  isAvailable: boolean;
  status_type: string;
  /** Whether the dealer's own SIM is active. Also known if its plans could not be read, which is the status "error". */
  isActivated?: boolean;
  /** The panel's SIM number at the look-up. If another one was typed since, the data belongs to another SIM. */
  lookedUpAs?: string;
  legacyCellTechType?: string;
  history?: SimHistory & { panel_name?: string };
  rate_plans?: RatePlan[];
  text_plans?: TextPlan[];
  selected_rate_plan?: string;
  selected_text_plan?: string;
  logs?: SimLogLine[];
}

/** A number that was looked up, and the SIM that was found by it. */
interface LookUp {
  readonly number: string;
  readonly sim: FoundSim | null;
}

const noSim = (): SimState => ({ isAvailable: false, status_type: '' });
export const isActive = (status: string): boolean => ['active', 'active-pending'].includes(status);

/**
 * Reads the fields of an answer. This throws for an empty answer, and the next look-up shows whether the SIM was
 * changed.
 */
const said = ({ success, error_message }: SimAnswer): SimAnswer => ({ success, error_message });

type Plans = Pick<SimState, 'selected_rate_plan' | 'selected_text_plan'>;

/** Splits the service's text for both plans, like "313-T0". */
function plansIn(word?: string | null): Plans {
  const [rate, text = '0', ...more] = word?.split('-T') ?? [];
  if (!rate || more.length) return {};
  return {
    ...(rate !== 'undefined' && { selected_rate_plan: rate }),
    ...(text !== 'undefined' && { selected_text_plan: text }),
  };
}
const inOneWord = ({ selected_rate_plan: rate, selected_text_plan: text }: Plans) =>
  rate && text ? `${rate}-T${text}` : rate;

/** The plans of a communicator that is set up by its SIM. They can't be chosen. */
export const GIVEN_PLANS = { selected_rate_plan: 'SkyvaneV', selected_text_plan: '0' };
const BACKUP: RatePlan = { rate_plan: { value: 'Backup', display: 'Backup' } };

/** SIMs with this status have no plan until one is chosen. */
const WITHOUT_PLAN = ['new', 'inactive'];

/** The SIM of a system, with functions to look it up, activate, change and deactivate it. */
export class SystemSim {
  sim: SimState = noSim();
  /** Whether SIMs can be changed at all. */
  cellular_available = false;
  isBusy = false;
  /** Whether the last call of `modifySIM` has changed the SIM. */
  isModified = false;
  /** The accounts under which the SIM was registered here. */
  registered: Account[] = [];
  /** All that was looked up here, the latest last. */
  lookUps: LookUp[] = [];
  /**
   * The numbers of the SIMs that were activated (true) or deactivated (false) here. Undefined if an activation was not
   * confirmed: then the latest look-up counts.
   */
  orders = new Map<string, boolean | undefined>();
  system: SystemWithSim;
  licence: () => LicenceKey;

  constructor(system: SystemWithSim, licence: () => LicenceKey) {
    this.system = system;
    this.licence = licence;
  }

  get panel() {
    return this.system.panels[this.system.panel_index];
  }

  /** Whether the data belongs to the SIM number in the record. False after another number was typed. */
  get isLookedUp(): boolean {
    const { lookedUpAs } = this.sim;
    return lookedUpAs === undefined || lookedUpAs === (this.panel.sim_identifier ?? '');
  }
  get status(): string {
    return this.isLookedUp ? this.sim.status_type : '';
  }
  /** The chosen plan, or else the current one. Empty if there is none, undefined if it is unknown. */
  get ratePlan(): string | undefined {
    const { status } = this;
    if (!this.isLookedUp || status === 'unauthorized') return undefined;
    const { selected_rate_plan, rate_subplan } = this.sim;
    const plan = selected_rate_plan ?? plansIn(rate_subplan).selected_rate_plan;
    return plan ?? (WITHOUT_PLAN.includes(status) ? '' : undefined);
  }

  /** The account and the system for which an active SIM is registered, in words. */
  get holder(): string {
    const { history } = this.sim;
    return history && isActive(this.status) ? holderIn(history) : '';
  }
  /** Whether an active SIM is registered under an account that this system did not have, neither stored nor here. */
  isUnderOtherAccount(status = this.status, history = this.sim.history): boolean {
    const { system, panel } = this;
    // Somebody may have activated it for the same new system before, without saving that.
    const isBegun = system.isNew && Boolean(system.name) && isNamed(history, system.name!);
    const known = isBegun ? panel : lastRead(system)?.panels?.[system.panel_index];
    const own = { receiver: known?.account_prefix, account: known?.account_number };
    return history !== undefined && isActive(status) && isUnderOtherAccount(history, [...this.registered, own]);
  }
  /**
   * Whether the SIM was stored with this system before, and is registered under its name. If the panel got another
   * account since, the cellular service still has the old one.
   */
  wasHereBefore(): boolean {
    const { name, panels } = lastRead(this.system) ?? {};
    const stored = panels?.[this.system.panel_index]?.sim_identifier;
    const { identifier, iccid, imei, history } = this.sim;
    return Boolean(name && stored) && [identifier, iccid, imei].includes(stored!) && isNamed(history, name!);
  }
  /** Like `holder`, but undefined if the SIM is this system's own. */
  otherHolder(): string | undefined {
    return this.isUnderOtherAccount() && !this.wasHereBefore() ? this.holder : undefined;
  }
  /** Like `otherHolder`, for a number that may not have been looked up. Undefined if that fails. */
  async findOtherHolder(number: string): Promise<string | undefined> {
    if (number === this.sim.lookedUpAs) return this.otherHolder();
    try {
      const { sim } = await SimManagementService.find(number, this.licence());
      if (!sim) return undefined;
      const history = await SimManagementService.getSIMHistory(sim.identifier, this.licence());
      return this.isUnderOtherAccount(sim.status_type, history) ? holderIn(history) : undefined;
    } catch (failure) {
      log.debug('Whose SIM it is could not be read', failure);
      return undefined;
    }
  }

  /** The latest look-up of a SIM, by any of its numbers. */
  lastLookUp(number: string): LookUp | undefined {
    return this.lookUps.findLast(({ number: asked, sim }) =>
      [asked, sim?.identifier, sim?.iccid, sim?.imei].includes(number),
    );
  }
  /** The number that identifies a SIM, by any of its numbers. */
  identify(number: string): string {
    return this.lastLookUp(number)?.sim?.identifier ?? number;
  }
  /**
   * The SIMs that are billed though the system has the SIM `stored` by now: those that were activated here, and the
   * `former` one, unless it is known to be inactive.
   */
  leftActive(former?: string | null, stored?: string | null): string[] {
    const sims = new Map<string, boolean | undefined>();
    if (former) sims.set(this.identify(former), undefined);
    for (const [number, isOn] of this.orders) sims.set(this.identify(number), isOn);
    if (stored) sims.delete(this.identify(stored));
    return [...sims].filter(([id, isOn]) => isOn ?? this.mayBeBilled(id)).map(([id]) => id);
  }
  mayBeBilled(number: string): boolean {
    const known = this.lastLookUp(number);
    if (!known?.sim) return !known;
    return isActive(known.sim.status_type) && isOwn(known.sim.license?.key, this.licence());
  }

  /** Reads the phone number of a SIM that had none at its look-up. A colleague may have activated it since. */
  async findPhoneNumber(): Promise<string | undefined> {
    const { sim } = await SimManagementService.find(this.sim.identifier ?? '', this.licence());
    return sim && isActive(sim.status_type) ? (sim.msisdn ?? undefined) : undefined;
  }

  refuse(status_type: string): void {
    Object.assign(this.sim, { status_type, isAvailable: false });
    this.cellular_available = false;
  }

  /**
   * Looks up a SIM by its card, modem or phone number. If a newer look-up has begun meanwhile, the result is dropped.
   */
  async findSim(simID: string, renameSystem = false, hideNotification = false, onProgress?: OnProgress): Promise<void> {
    const number = ungrouped(simID);
    this.sim = {
      isAvailable: false,
      lookedUpAs: this.panel.sim_identifier ?? '',
      identifier: number,
      status_type: 'Please Wait...',
      carrier: 'Unknown',
      legacyCellTechType: '',
    };
    const state = this.sim;
    const isCurrent = () => this.sim === state;
    this.isBusy = true;
    try {
      const { sim } = await SimManagementService.find(number, this.licence(), onProgress);
      this.lookUps.push({ number, sim });
      if (!isCurrent()) return;
      if (sim) this.take(sim);
      else {
        Object.assign(state, { status_type: 'new', isAvailable: true });
        this.cellular_available = true;
      }
    } catch (failure) {
      if (isCurrent()) {
        this.isBusy = false;
        this.refuse('error');
        showFailure(failure, 'Error finding MEID/SIM information.  ');
      }
      throw failure;
    }
    const identifier = state.identifier as string;
    const plans = this.getPlans(identifier);
    const history = SimManagementService.getSIMHistory(identifier, this.licence());
    if (isSetUpBySim(this.panel.programming_type)) Object.assign(state, GIVEN_PLANS);
    if (state.isLTE) state.selected_text_plan = '0';
    try {
      const known = await history;
      await plans;
      if (isCurrent()) this.takeHistory(known, renameSystem, hideNotification);
    } catch {
      // A SIM without history.
    } finally {
      if (isCurrent()) this.isBusy = false;
    }
  }

  take(found: FoundSim): void {
    const { sim: state, panel } = this;
    Object.assign(state, found);
    if (!isOwn(found.license?.key, this.licence())) return this.refuse('unauthorized');
    Object.assign(state, plansIn(found.rate_subplan), { isAvailable: true, isActivated: isActive(found.status_type) });
    if (this.isLookedUp) {
      state.lookedUpAs = (found.isVerizonV1 && found.imei) || found.identifier;
      putFound(panel, 'sim_identifier', state.lookedUpAs);
    }
    this.nameModem();
  }

  /**
   * Puts data of the modem into the record, for the screen. The cloud does not store it there, so it does not count as
   * an edit.
   */
  nameModem(): void {
    const { carrier, modem, legacyCellTechType } = this.sim;
    const found = { sim_carrier: carrier, modem_standard: modem?.standard?.name ?? legacyCellTechType };
    Object.assign(this.panel, found);
    const read = lastRead(this.system);
    if (!read?.panels) return;
    Object.assign(read.panels[this.system.panel_index], found);
    noteRead(this.system, read as SystemWithSim);
  }

  takeHistory(history: SimHistory, renameSystem: boolean, hideNotification: boolean): void {
    const { sim: state, system, panel } = this;
    state.history = history;
    const panel_name = system.isNew ? nameIn(history.description) : undefined;
    if (panel_name) {
      state.history.panel_name = panel_name;
      if (renameSystem && !['inactive', 'inactive-pending'].includes(history.status ?? '')) {
        const follow = <K extends string>(target: { [key in K]?: unknown }, field: K, value: unknown, what: string) => {
          if (value === undefined || target[field] === value) return;
          target[field] = value;
          if (!hideNotification)
            alerts.push({ type: 'warning', text: `${what} changed to match MEID/SIM information.` });
        };
        follow(system, 'name', panel_name, 'System Name');
        follow(panel, 'account_prefix', history.receiver_number, 'Receiver Number');
        follow(panel, 'account_number', history.account_number, 'Account Number');
      }
    }
    Object.assign(state, plansIn(state.rate_subplan));
  }

  /** Reads the plans that are possible for the SIM in this panel. */
  async getPlans(simID: string): Promise<void> {
    const { sim: state, panel } = this;
    const { hardware_model, programming_type } = panel;
    const isJustZN = programming_type === 'ZN';
    const model = hardware_model || (isJustZN ? 'ZN40' : programming_type);
    const reads = [SimManagementService.getRatePlans(simID, model), SimManagementService.getTextPlans(simID)] as const;
    const answers = await Promise.all(reads).catch(() => undefined);
    if (this.sim !== state) return;
    const [rate_plans, text_plans] = answers ?? [[], []];
    const values = rate_plans.map(({ rate_plan }) => rate_plan.value);
    const isSmall = isJustZN || isZNFamily(hardware_model) || isZNLPlus(programming_type);
    const lacksBackup = answers && isSmall && !values.some((value) => value === 'Backup' || value.includes('FIRSTNET'));
    Object.assign(state, { rate_plans: lacksBackup ? [...rate_plans, BACKUP] : rate_plans, text_plans });
    if (!answers) return this.refuse('error');
    this.cellular_available = true;
    if (!state.rate_plans?.length || !text_plans.length) {
      this.refuse('invalid / unknown');
      this.nameModem();
    }
    this.dropUnknownPlans();
  }
  dropUnknownPlans(): void {
    const { sim } = this;
    if (!sim.rate_plans?.some(({ rate_plan }) => rate_plan.value === sim.selected_rate_plan))
      sim.selected_rate_plan = undefined;
    if (!sim.text_plans?.some(({ text_plan }) => text_plan.value === sim.selected_text_plan))
      sim.selected_text_plan = undefined;
  }
  /** Chooses the plans again that the SIM has. */
  takeBackPlans(): void {
    const { sim } = this;
    const { selected_rate_plan, selected_text_plan = sim.isLTE ? '0' : undefined } = plansIn(sim.rate_subplan);
    Object.assign(sim, { selected_rate_plan, selected_text_plan });
    this.dropUnknownPlans();
  }

  get body(): SimChange {
    return {
      iccid: this.sim.identifier ?? '',
      rate_subplan: inOneWord(this.sim),
      receiver: this.panel.account_prefix ?? '',
      account: this.panel.account_number ?? '',
      name: this.system.name ?? '',
      key: this.licence(),
    };
  }

  begin(status_type: string, keepsPackage = false): void {
    Object.assign(this.sim, { status_type, isAvailable: false });
    if (this.sim.isLTE && !keepsPackage) this.sim.selected_text_plan = '0';
  }

  /** Sets the state after a refusal, and throws its message. */
  end({ error_message }: SimAnswer, what: 'Activation' | 'Deactivation'): never {
    Object.assign(this.sim, { rate_plans: [], text_plans: [] });
    this.refuse(error_message || `Unknown ${what} Error!`);
    const unknown = what === 'Activation' ? 'Unknown MEID/SIM Activation Error!' : 'Unknown Deactivation Error!';
    alerts.push({ type: 'error', text: error_message || unknown });
    throw new Error(`The cellular service refused: ${this.sim.status_type}`);
  }

  /** Activates the SIM and looks it up again. Rejects if it was not activated. */
  async activateSIM(): Promise<void> {
    this.begin('Activating');
    const { body } = this;
    const { selected_rate_plan, selected_text_plan } = this.sim;
    this.registered.push(body);
    this.orders.set(body.iccid, undefined);
    let answer: SimAnswer;
    try {
      answer = said(await SimManagementService.activate(body));
    } catch (failure) {
      await this.lookAgain().catch(() => {}); // it shows its own failure
      const isDone = isActive(this.sim.status_type);
      if (!isDone || !isUnanswered(failure)) showFailure(failure, 'Error activating MEID/SIM.  ');
      if (isDone) return;
      Object.assign(this.sim, { selected_rate_plan, selected_text_plan }); // for the next try
      throw failure;
    }
    if (!answer.success) this.end(answer, 'Activation');
    this.orders.set(body.iccid, true);
    await this.lookAgain();
  }

  /** Sends a change of the SIM. Always includes the system's name and account, but only plans that were chosen here. */
  async sendChange(): Promise<SimAnswer> {
    const { body, sim: state } = this;
    const { sim } = await SimManagementService.find(body.iccid, this.licence());
    if (sim && !isActive(sim.status_type)) return { success: false, error_message: `The SIM is ${sim.status_type}` };

    const known = plansIn(state.rate_subplan);
    const change: Plans & { body: SimChange } = {
      body,
      selected_rate_plan: state.selected_rate_plan ?? known.selected_rate_plan,
      selected_text_plan: state.selected_text_plan ?? known.selected_text_plan,
    };
    noteRead(change, known);
    let answer: SimAnswer = { success: true };
    await saveEdits(`SIM ${body.iccid}`, change, {
      read: async () => plansIn(sim?.rate_subplan),
      write: async (next) => {
        this.registered.push(next.body);
        answer = said(await SimManagementService.modify({ ...next.body, rate_subplan: inOneWord(next) }));
      },
    });
    return answer;
  }

  /**
   * Changes the plan. Never rejects, because the system is saved anyway. Returns the reason if the change was refused.
   */
  async modifySIM(): Promise<string | undefined> {
    const wanted = inOneWord(this.sim);
    this.begin('Modifying...');
    this.isModified = false;
    try {
      const { success, error_message } = await this.sendChange();
      this.isModified = success;
      if (success) return undefined;
      await this.lookAgain().catch(() => {}); // it shows its own failure
      return error_message || 'refused by the cellular service';
    } catch (failure) {
      await this.lookAgain().catch(() => {});
      this.isModified = isUnanswered(failure) && this.sim.rate_subplan === wanted;
      if (!this.isModified) showFailure(failure, 'Error changing the plan of this MEID/SIM.  ');
      return undefined;
    }
  }

  async deactivateSIM(): Promise<void> {
    this.begin('Deactivating', true);
    const { body } = this;
    let answer: SimAnswer;
    try {
      answer = said(await SimManagementService.deactivate(body));
    } catch (failure) {
      await this.lookAgain().catch(() => {}); // it shows its own failure
      if (isUnanswered(failure) && this.sim.status_type.startsWith('inactive')) {
        this.orders.set(body.iccid, false);
        return;
      }
      showFailure(failure, 'Error deactivating MEID/SIM.  ');
      throw failure;
    }
    if (!answer.success) this.end(answer, 'Deactivation');
    this.orders.set(body.iccid, false);
    await this.lookAgain().catch(() => {});
  }

  lookAgain(): Promise<void> {
    return this.findSim(this.sim.identifier ?? '');
  }

  async refreshSIMLogs(onProgress?: OnProgress): Promise<SimLogLine[]> {
    const { sim: state } = this;
    try {
      state.logs = await SimManagementService.getSIMLogs(state.identifier ?? '', this.licence(), onProgress);
      return state.logs;
    } catch (failure) {
      showFailure(failure, 'Error refreshing MEID/SIM logs.  ');
      throw failure;
    }
  }
}

/** `licence` returns the key of the system's dealer. */
export const systemSim = (system: SystemWithSim, licence: () => LicenceKey): SystemSim =>
  reactive(new SystemSim(system, licence)) as SystemSim;
