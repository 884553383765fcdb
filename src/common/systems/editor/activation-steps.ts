import { log } from '@/common/lib/log';
import { isEdited } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { reactive, ref, shallowRef, watch } from 'vue';
import { isCellular } from './model-rules';
import { type ActivationStep, ProgramDefaultWorkflowService } from './default-workflow';
import type { ControlSystemEditor } from './editor';
import { useSimFields } from './sim-fields';
import { type SimLeft, tellRefusal, type TemplateSteps } from './template-steps';

interface Shown {
  readonly step: ActivationStep;
  readonly choosesPlans: boolean;
}

export type ActivationSteps = ReturnType<typeof useActivationSteps>;

/**
 * The steps for the SIM of a panel that is programmed from a template: look it up, activate it with its plans, then
 * send the template.
 */
export function useActivationSteps(
  editor: ControlSystemEditor,
  templates: TemplateSteps,
  { template, defaultSent }: SimLeft,
) {
  const fields = useSimFields(editor);
  const number = ref('');
  // The look-up may return another number of the same SIM.
  watch(
    () => fields.number ?? '',
    (found) => (number.value = found),
    { immediate: true },
  );
  /** The running step, which is shown until it has ended. */
  const underWay = shallowRef<Shown>();

  const offered = (choices: readonly { value: string }[], plan?: string | null) =>
    choices.find(({ value }) => value === plan)?.value;

  /**
   * The plans for the SIM. Those of the template are only fixed if both are available. Otherwise they are suggestions.
   */
  function plans() {
    const { selected_rate_plan, selected_text_plan } = fields.sim;
    const rate = offered(fields.ratePlans, template.rate_plan);
    const text = offered(fields.packages, template.text_plan);
    if (rate && text) return { rate, text, areGiven: true };
    return { rate: selected_rate_plan || rate, text: selected_text_plan || text, areGiven: false };
  }

  /** Whether the number in the field has been looked up. */
  const isLookedUp = () => editor.cellular.isLookedUp && number.value === (fields.number ?? '');
  function nextStep(): ActivationStep {
    if (!isLookedUp()) return 'Get Status';
    return ProgramDefaultWorkflowService.whereToNextActivation(editor.cellular.sim, defaultSent);
  }
  function shown(): Shown {
    const step = nextStep();
    return underWay.value ?? { step, choosesPlans: step === 'Activate' && !plans().areGiven };
  }

  /** The work of each step. Returns true if the dialog can close. */
  const work: Readonly<Record<ActivationStep, () => Promise<boolean>>> = {
    async 'Get Status'() {
      editor.sysForm.control('panels_sim_identifier')?.change(number.value);
      fields.number = number.value;
      editor.simStatusRequested = true;
      await editor.findSIM(number.value, false).catch(log.debug); // the look-up shows the failure
      return false;
    },
    async Activate() {
      const { rate, text } = plans();
      Object.assign(fields.sim, { selected_rate_plan: rate, selected_text_plan: text });
      const isSent = await editor.activateSIMwithValidations();
      if (!isSent) tellRefusal(editor);
      return !isSent;
    },
    async 'Send Default'() {
      const { msisdn, identifier } = fields.sim;
      if (isCellular(editor.panel)) editor.panel.comm_address = msisdn || identifier || '';
      await templates.sendDefault(template);
      return true;
    },
    async Ok() {
      if (!(await editor.maySaveSim())) return false;
      await templates.changePlans(template);
      // The SIM may have been found after the system was saved.
      if (isEdited(editor.controlSystem) && !(await editor.saveAndStay())) tellRefusal(editor);
      return true;
    },
  };

  return reactive({
    number,
    get status(): string {
      return isLookedUp() ? fields.sim.status_type : '';
    },
    get holder(): string {
      return isLookedUp() ? fields.holder : '';
    },
    get cellButtonText(): ActivationStep {
      return shown().step;
    },
    get isAllowed(): boolean {
      return shown().step !== 'Activate' || UserService.canActivateCellular();
    },

    get choosesPlans(): boolean {
      return shown().choosesPlans;
    },
    get ratePlans() {
      return fields.ratePlans;
    },
    get ratePlan(): string | undefined {
      return plans().rate;
    },
    set ratePlan(plan) {
      fields.sim.selected_rate_plan = plan;
    },
    /** LTE modems have no packages. */
    get hasPackages(): boolean {
      return !fields.sim.isLTE;
    },
    get packages() {
      return fields.packages;
    },
    get textPlan(): string | undefined {
      return plans().text;
    },
    set textPlan(plan) {
      fields.sim.selected_text_plan = plan;
    },

    async cellButtonFunction(): Promise<boolean> {
      underWay.value = shown();
      try {
        return await work[underWay.value.step]();
      } finally {
        underWay.value = undefined;
      }
    },
  });
}
