/*
 * Gives a form one reactive object to read and edit the SIM of the edited panel. It keeps no state
 * of its own: the getters work out their values from the panel, the SIM in `cellular` and the
 * user's rights whenever they are read. A typed number goes into both the panel and the SIM. Plans
 * and the buttons to activate or deactivate stay closed until `cellular` counts that number as
 * looked up.
 */
import { isSetUpBySim } from '@/common/config/panel-models';
import { billing } from '@/common/filters/services';
import { titlecase } from '@/common/filters/text';
import { ungrouped } from '@/common/lib/numbers';
import { saysSame } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { nameIn } from '@/common/sims/registration';
import { asTyped } from '@/common/sims/system-sim';
import { reactive } from 'vue';
import type { ControlSystemEditor } from './editor';
import { choosePlans } from './plans';
import { storedSystem } from './stored';

/** The status shown for a SIM that is being changed. */
const NEXT: Readonly<Record<string, string>> = { active: 'Pending-Inactive', inactive: 'Pending-Active' };
/**
 * Compared exactly, so a passing text such as "Activating" hides the plans. The two pending
 * statuses still show them, but `arePlansReadonly` locks them.
 */
const WITH_PLANS = ['new', 'inactive', 'active', 'active-pending', 'inactive-pending'];

type Screen = Pick<
  ControlSystemEditor,
  | 'cellular'
  | 'controlSystem'
  | 'pristineControlSystem'
  | 'panel'
  | 'disableButtonFirstNet'
  | 'pollingFirstNetSimActive'
  | 'getRatePlanPrice'
>;

/** The data and functions of the panel's SIM for a form. */
export function useSimFields(editor: Screen) {
  const { cellular } = editor;
  const sim = () => cellular.sim;
  const isMicro = () => isSetUpBySim(editor.panel.programming_type);
  const isReady = () => cellular.isLookedUp && sim().isAvailable && cellular.cellular_available;
  /** The names of the empty fields. */
  const missing = (fields: Readonly<Record<string, unknown>>) => Object.keys(fields).filter((name) => !fields[name]);

  // Read the values through this object. A getter that is destructured gives its value once and
  // doesn't follow later changes.
  return reactive({
    get sim() {
      return sim();
    },
    get isBusy() {
      return cellular.isBusy || editor.disableButtonFirstNet;
    },
    /** Users who may neither activate nor deactivate SIMs can't change anything. */
    get isReadonly() {
      return !UserService.canActivateCellular() && !UserService.canDeactivateCellular();
    },
    get number() {
      return editor.panel.sim_identifier;
    },
    set number(now: string | null) {
      const number = now && ungrouped(now); // scanned numbers were not formatted by a field
      const { panel } = editor;
      const { panel: stored } = storedSystem(editor);
      panel.sim_identifier = number;
      sim().identifier = number ?? '';
      // A phone number that was found for another SIM goes with it.
      const isFound = panel.found_numbers?.comm_address?.to === panel.comm_address;
      // Example: the system is stored with SIM A and phone number P, and Q was found for SIM B.
      // When A is typed again, P comes back. If the user has typed a phone number over Q, it no
      // longer equals the found one and stays.
      const isStored = saysSame(asTyped(panel, 'sim_identifier', number), stored?.sim_identifier);
      if (stored && isFound && isStored) panel.comm_address = stored.comm_address;
    },
    get status(): string {
      const { status } = cellular;
      // While a FirstNet SIM is polled, "active" becomes "Active (Pending-Inactive)". Statuses
      // that are not in `NEXT` get no addition.
      const next = editor.pollingFirstNetSimActive && NEXT[status];
      return titlecase(status) + (next ? ` (${next})` : '');
    },
    /** Shown beside the status, as a wrong digit may find the SIM of somebody else. */
    get holder(): string {
      return cellular.holder;
    },

    get hasPlans() {
      return cellular.isLookedUp && sim().isAvailable && WITH_PLANS.includes(sim().status_type);
    },
    get hasPackages(): boolean {
      return this.hasPlans && !isMicro() && !sim().isLTE;
    },
    get arePlansReadonly(): boolean {
      return this.isReadonly || sim().status_type.includes('pending');
    },
    get ratePlan() {
      return sim().selected_rate_plan;
    },
    set ratePlan(selected_rate_plan) {
      choosePlans(cellular, { selected_rate_plan });
    },
    get package() {
      return sim().selected_text_plan;
    },
    set package(selected_text_plan) {
      choosePlans(cellular, { selected_text_plan });
    },
    get ratePlans() {
      return (sim().rate_plans ?? []).map(({ rate_plan: { value, display } }) => {
        // Only an undefined price leaves the plain name. A price of 0 is still shown.
        const price = editor.getRatePlanPrice(value);
        return { value, label: price === undefined ? display : `${display} (${billing(price)})` };
      });
    },
    get packages() {
      return (sim().text_plans ?? []).map(({ text_plan: { value, display } }) => ({ value, label: display }));
    },

    // The statuses here and in `canDeactivate` don't overlap, so the form never offers both. A
    // pending SIM gets neither.
    get canActivate() {
      return UserService.canActivateCellular() && isReady() && ['new', 'inactive'].includes(sim().status_type);
    },
    get canDeactivate() {
      return UserService.canDeactivateCellular() && isReady() && sim().status_type === 'active';
    },
    get missingToActivate() {
      const { selected_rate_plan, selected_text_plan } = sim();
      const { account_prefix, account_number } = editor.panel;
      // The keys are the texts that the user sees. For a panel set up by its SIM, `isMicro()`
      // fills in for both plans, so they are never reported as missing.
      return missing({
        'System Name': editor.controlSystem.name,
        Receiver: account_prefix,
        'Account Number': account_number,
        'Rate Plan': selected_rate_plan || isMicro(),
        'SMS Package': selected_text_plan || isMicro(),
      });
    },
    /** Says what the SIM is registered for, so that nobody invents a name and an account for a SIM of a former panel. */
    get missingToDeactivate() {
      const { account_prefix, account_number } = editor.panel;
      const { history } = sim();
      const registered: Readonly<Record<string, string | undefined>> = {
        'System Name': nameIn(history?.description),
        Receiver: history?.receiver_number,
        'Account Number': history?.account_number,
      };
      // Example: name and account are empty and the SIM is registered for Main Lodge with account
      // 5001. The result is "System Name (Main Lodge)" and "Account Number (5001)". Without a
      // history the plain names remain.
      return missing({
        'System Name': editor.controlSystem.name,
        Receiver: account_prefix,
        'Account Number': account_number,
      }).map((name) => (registered[name] ? `${name} (${registered[name]})` : name));
    },
  });
}
