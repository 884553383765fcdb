import { isUnanswered } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { isSetUpBySim } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { followChoice } from '@/common/lib/follow-choice';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { saysSame } from '@/common/lib/record-edits';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { asTyped, putFound } from '@/common/sims/system-sim';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { useIntervalFn } from '@vueuse/core';
import { onScopeDispose, watch } from 'vue';
import type { LoadedPanel } from '../control-system-model';
import { isCellular } from './model-rules';
import type { ControlSystemEditor } from './editor';
import { closePoint, tellPoint } from './open-points';
import { saveOrShowFailure } from './refresh';
import { storedSystem } from './stored';

export interface SimWork {
  /** Whether "Get Status" was pressed on this screen. */
  simStatusRequested: boolean;
  /** Whether another SIM was saved on this screen, or tried to. */
  isSimReplaced: boolean;
  readonly pollingFirstNetSimActive: boolean;
  /** True while a FirstNet SIM is being changed, which takes minutes. */
  readonly disableButtonFirstNet: boolean;
  isFirstNetSim(): boolean;
  /** Looks up the panel's SIM. */
  getSimStatus(): Promise<void>;
  /** Looks up a SIM and puts its phone number into the record. Rejects if that fails, after showing the failure. */
  findSIM(simID: string, renameSystem?: boolean, hideNotification?: boolean): Promise<void>;
  /** To be called before a save. If the SIM is active in another system, asks whether to save it here. */
  maySaveSim(): Promise<boolean>;
  /** To be called after a save. Closes the message that nobody uses this SIM. */
  noteSimUsed(): void;
  /** For a MicroSkyvane, sets its serial and account number from its SIM. With its stored SIM it keeps the stored ones. */
  simChanged(identifier: string | null | undefined): void;
  /** False if the form has errors. Nothing was sent then. */
  activateSIMwithValidations(): Promise<boolean>;
  /** What to ask before the SIM is deactivated. If another system uses it, the question names that system. */
  readonly deactivationQuestion: string;
  /** Asks, then deactivates the SIM. */
  openDeactivateModal(): Promise<void>;
  /** The phone passes its own function for reading the status. */
  deactivateSIMwithValidations(getSimStatus?: () => Promise<void>): Promise<void>;
  /** To be called before a change. Reads the status every three minutes until it has changed. */
  pollFirstNetStatus(getSimStatus?: () => Promise<void>): void;
}

const FIRST_NET = '8901100';
const PAUSE = 180_000;
/** Status texts while the SIM is being changed. */
const IN_BETWEEN = ['', 'Please Wait...', 'Activating', 'Modifying...', 'Deactivating'];

const LAST_ACCOUNT = 65_535;
const BEYOND = 40_000;

/**
 * The account number of a communicator, derived from the number of its SIM card or older modem. NaN for other texts.
 */
function accountOf(identifier: string): number {
  const isModem = /^a1/i.test(identifier);
  const number = isModem ? parseInt(identifier.slice(-4), 16) : Number(identifier.slice(-5));
  return number > LAST_ACCOUNT ? number - BEYOND : number;
}

/** Whether a MicroSkyvane was stored with this SIM, and so has its serial number already. */
const isStoredSim = (identifier: string | null | undefined, stored: LoadedPanel | undefined): boolean =>
  Boolean(stored?.serial_number) &&
  isSetUpBySim(stored!.programming_type) &&
  saysSame(identifier, stored!.sim_identifier);

/** Work on the SIM of the edited panel. The SIM's state is in `editor.cellular.sim`. */
export function simWork(editor: ControlSystemEditor): SimWork {
  const begin = lastRun();
  const beginDeactivation = lastRun();
  const beginQuestion = lastRun();
  const isMicro = () => isSetUpBySim(editor.panel.programming_type);

  const { cellular, controlSystem } = editor;
  onScopeDispose(() => void tellActiveSims());

  /** The SIM that the system is saved with. None if its panel reports over the network. */
  function storedSim(): string | null | undefined {
    const { panel } = storedSystem(editor);
    return !controlSystem.isNew && panel && isCellular(panel) ? panel.sim_identifier : undefined;
  }
  /** The SIM that the system had at first. Undefined if it has been moved to another system since. */
  const former = isCellular(editor.panel) && !cellular.otherHolder() ? storedSim() : undefined;
  const isStored = (sim: string) => Boolean(storedSim()) && cellular.identify(storedSim()!) === cellular.identify(sim);
  const isFormerFree = () => editor.isSimReplaced || (former && !isCellular(storedSystem(editor).panel!));
  const isStillIn = UserService.holdSession();
  /** The activation or deactivation that was begun last. */
  let change = Promise.resolve();

  /** After the user has left: names the SIMs that are billed though the system was not saved with them. */
  async function tellActiveSims(): Promise<void> {
    await controlSystem.dropEdits(); // waits for a running save, which needs the record
    cellular.system = copy(cellular.system); // changes of the SIM continue, but must not change the record any more
    await change.catch(() => {}); // the user has already been told
    if (!isStillIn()) return;
    for (const sim of cellular.leftActive(isFormerFree() ? former : undefined, storedSim())) {
      const what =
        former && sim === cellular.identify(former)
          ? `The former SIM ${sim} was not deactivated and is still billed.`
          : `The SIM ${sim} is active and billed, but was not saved.`;
      tellActive(sim, what);
    }
  }
  /** No form has this SIM any more, so the message itself offers to deactivate it. */
  function tellActive(sim: string, text: string): void {
    async function deactivate(): Promise<void> {
      closePoint(`SIM ${sim}`);
      try {
        if (!controlSystem.isNew) await Popups.busy(controlSystem.readAgain(), 'Retrieving Status...');
        if (isStored(sim)) {
          alerts.push({ type: 'warning', text: `The system uses the SIM ${sim} again, so it stays active.` });
          return;
        }
        await Popups.busy(cellular.findSim(sim), 'Retrieving Status...');
        const question = `${editor.deactivationQuestion} A panel that still reports by it can't be reached any more.`;
        if (!(await Popups.confirm('Deactivate Cellular Device?', question, 'Deactivate', { danger: true })))
          return tellActive(sim, text);
        await Popups.busy(cellular.deactivateSIM(), 'Deactivating...');
        alerts.push({ type: 'success', text: `The SIM ${sim} is deactivated`, endsLongWork: true });
      } catch (failure) {
        log.debug('The SIM was not deactivated', failure); // the user has already been told
        tellActive(sim, text);
      }
    }
    const action = UserService.canDeactivateCellular() ? { label: 'Deactivate', run: deactivate } : undefined;
    tellPoint(`SIM ${sim}`, { type: 'warning', title: controlSystem.name || undefined, text, action });
  }

  let before = '';
  let ask: () => Promise<void>;
  const poll = useIntervalFn(
    () => {
      if (editor.isFirstNetSim()) ask().catch(log.debug);
      else poll.pause();
    },
    PAUSE,
    { immediate: false },
  );
  watch(
    () => cellular.sim.status_type,
    (status) => {
      if (status !== before && !IN_BETWEEN.includes(status)) poll.pause();
    },
  );

  /** Stops reading the status after a refusal. Without an answer it continues, as the change may have been made. */
  function endPoll(failure: unknown): void {
    if (!isUnanswered(failure)) poll.pause();
  }

  /** The SIM that the user has agreed to move to this system. */
  let moved: string | null = null;

  function takePhoneNumber(): void {
    const { panel } = editor;
    const { msisdn, isAvailable, isActivated, identifier, status_type } = cellular.sim;
    if (panel.comm_type === 'network') return; // it has a network address in place of a phone number
    if (!(isAvailable || isActivated) || !msisdn) {
      if (controlSystem.isNew) panel.comm_address = '';
      return;
    }
    if (isMicro()) editor.simChanged(panel.sim_identifier);
    const hasNoNumberYet = status_type === 'inactive' || (status_type === 'new' && appProperties.type === 'tradewell');
    putFound(panel, 'comm_address', (hasNoNumberYet && identifier) || msisdn);
  }

  return {
    simStatusRequested: false,
    isSimReplaced: false,
    get pollingFirstNetSimActive() {
      return poll.isActive.value;
    },
    get disableButtonFirstNet() {
      return poll.isActive.value;
    },
    isFirstNetSim: () => editor.panel.sim_identifier?.startsWith(FIRST_NET) === true,

    async getSimStatus() {
      const { sim_identifier } = editor.panel;
      if (!sim_identifier) return;
      editor.simStatusRequested = true;
      // If the system is being created for a certain SIM, it takes over the SIM's data.
      const isMadeForIt = Boolean(states.current.value.params.simNumber);
      try {
        await editor.findSIM(sim_identifier, isMadeForIt, isMadeForIt);
        if (cellular.sim.status_type === 'new') await editor.findSIM(sim_identifier);
      } catch (failure) {
        log.debug('The SIM was not looked up', failure);
      }
    },
    async findSIM(simID, renameSystem = false, hideNotification = false) {
      const isLate = begin();
      await cellular.findSim(simID, renameSystem && !isMicro(), hideNotification);
      if (isLate()) return;
      takePhoneNumber();
      if (cellular.sim.status_type !== 'unauthorized') return;
      const help = `Please call Velsor Wireless at ${PROPS.wirelessSupportPhone}.`;
      void Popups.tell(
        'MEID/SIM has been Activated on Another License Key',
        `The MEID/SIM has already been activated on a different license key. ${help}`,
        'OK',
      );
    },
    async maySaveSim() {
      const { sim_identifier: number } = editor.panel;
      if (!isCellular(editor.panel) || (number && number === moved)) return true;
      const isLate = beginQuestion();
      const isTyped = number && number !== editor.pristineControlSystem.panel!.sim_identifier;
      const holder = isTyped ? await cellular.findOtherHolder(number) : cellular.otherHolder();
      if (!holder) return true;
      if (isLate()) return false;
      const question = `This SIM is active and registered for ${holder}. Save it here only if it was moved to this system.`;
      if (!(await Popups.confirm('SIM of Another System', question, 'Save'))) return false;
      moved = number;
      return true;
    },
    simChanged(identifier) {
      if (!isMicro() || !identifier || identifier.length < 8) return;
      const { panel } = editor;
      const { panel: stored } = storedSystem(editor);
      followChoice(panel, {
        stored,
        isStored: isStoredSim(asTyped(panel, 'sim_identifier', identifier), stored),
        sets: { serial_number: identifier.slice(-8).toUpperCase() },
      });
      // What a new system began with was suggested, and not typed.
      const isEmpty = !panel.account_number || (controlSystem.isNew && panel.account_number === stored?.account_number);
      if (isEmpty && !UserService.hasFeature('allow_loftvane'))
        panel.account_number = accountOf(identifier) || panel.account_number;
    },

    noteSimUsed() {
      const sim = storedSim();
      for (const number of sim ? [sim, cellular.identify(sim)] : []) closePoint(`SIM ${number}`);
    },
    async activateSIMwithValidations() {
      if (!editor.saveLocalValidate()) return false;
      const isLate = begin();
      if (editor.isFirstNetSim()) editor.pollFirstNetStatus();
      try {
        change = cellular.activateSIM();
        await change;
        if (!isLate()) takePhoneNumber();
      } catch (failure) {
        log.debug('The SIM was not activated', failure); // the user has already been told
        endPoll(failure);
      }
      return true;
    },
    get deactivationQuestion() {
      const question = 'Are you sure you want to deactivate this cellular device?';
      const holder = cellular.otherHolder();
      return holder ? `${question} It is registered for ${holder}.` : question;
    },
    async openDeactivateModal() {
      const { deactivationQuestion: question } = editor;
      if (await Popups.confirm('Deactivate Cellular Device?', question, 'OK', { danger: true }))
        await editor.deactivateSIMwithValidations();
    },
    async deactivateSIMwithValidations(getSimStatus) {
      if (!editor.saveLocalValidate()) return;
      const isLate = beginDeactivation();
      if (editor.isFirstNetSim()) editor.pollFirstNetStatus(getSimStatus);
      try {
        change = cellular.deactivateSIM();
        await change;
      } catch (failure) {
        log.debug('The SIM was not deactivated', failure);
        endPoll(failure);
        return;
      }
      if (!isLate() && !controlSystem.isNew && UserService.canEditSystems()) await saveOrShowFailure(editor, isLate);
    },
    pollFirstNetStatus(getSimStatus = () => editor.findSIM(editor.panel.sim_identifier!)) {
      before = cellular.sim.status_type;
      ask = getSimStatus;
      poll.resume();
    },
  };
}
