import { isUnanswered } from '@/common/api/http';
import type { ProgrammingTemplate, TemplateData } from '@/common/api/templates';
import { log } from '@/common/lib/log';
import { same } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepToo, typedBefore } from '@/common/ui/leaving';
import { openDialog } from '@/common/ui/popups';
import { type Component, reactive, shallowRef } from 'vue';
import { OnlinePanelService } from '../online-panel-service';
import { isCellular } from './app-services';
import { type DefaultStep, ProgramDefaultWorkflowService } from './default-workflow';
import type { ControlSystemEditor } from './editor';
import { findSimAgain } from './saving';
import { orderTemplate } from './templates';

/** What is left to do once the template dialog has closed: the SIM. */
export interface SimLeft {
  readonly template: ProgrammingTemplate;
  /** The template is on its way already. */
  readonly defaultSent: boolean;
}
/** Both are given `editor` and `steps`, the second one `left`, too. */
interface Dialogs {
  readonly choice: Component;
  readonly activation: Component;
}

const BUTTONS: Readonly<Record<DefaultStep, string | undefined>> = {
  'Send Default': 'Send Template',
  'Send Default:Activation': 'Send Template',
  Back: 'Send Template',
  Activation: 'Activation',
  '': undefined,
};
/** What its dialog was opened for waits under this name while a session ends. */
const SIM = 'SIM of a programmed panel';
const UNDER_WAY = ['new', 'scheduled', 'running'];

export function tellRefusal(json?: unknown): void {
  const text = isUnanswered(json) ? 'The template could not be sent' : 'Please fix errors before selecting a default.';
  alerts.push({ type: 'error', text, json });
}

/** The key that the panel asks for once it is programmed from the template; nothing when it keeps its own. */
function remoteKeyOf(template: ProgrammingTemplate): string | undefined {
  if ('remote_options' in template) return template.remote_options.crypt_key || undefined;
  if (!template.template_data) return undefined;
  const { RemoteOptions, enabled } = JSON.parse(template.template_data) as Partial<TemplateData>;
  const isLeftOut = enabled?.Panel?.remote_options?.crypt_key === false;
  return (!isLeftOut && (RemoteOptions?.remote_options?.crypt_key as string)) || undefined;
}

export type TemplateSteps = ReturnType<typeof useTemplateSteps>;

/** Programs the panel from one of the dealer's templates, and before or after that activates its SIM. */
export function useTemplateSteps(editor: ControlSystemEditor) {
  const chosen = shallowRef<ProgrammingTemplate>();
  let isSent = false;
  let [left] = typedBefore<SimLeft | undefined>(SIM);
  keepToo(SIM, () => (left ? [left] : []));

  /** The SIM takes the template's plans where it has others, and only both together. */
  async function changePlans({ rate_plan, text_plan }: ProgrammingTemplate): Promise<void> {
    const { cellular } = editor;
    const { sim } = cellular;
    if (!rate_plan || !text_plan) return;
    // A newer modem has no package.
    if (sim.selected_rate_plan === rate_plan && (sim.isLTE || sim.selected_text_plan === text_plan)) return;
    Object.assign(sim, { selected_rate_plan: rate_plan, selected_text_plan: text_plan });
    const reason = await cellular.modifySIM();
    if (reason) alerts.push({ type: 'error', text: `The plan of the SIM was not changed: ${reason}` });
    await findSimAgain(cellular);
  }

  /** False when the system or the order was refused, which is told by then. The system then has its own key again. */
  async function sendDefault(template: ProgrammingTemplate): Promise<boolean> {
    const { remote_key } = editor.panel;
    const newKey = remoteKeyOf(template);
    if (newKey) editor.panel.remote_key = newKey;
    if (!(await editor.saveAndStay())) {
      editor.panel.remote_key = remote_key;
      tellRefusal();
      return false;
    }
    try {
      await orderTemplate(editor, template.name);
    } catch (failure) {
      tellRefusal(failure);
      editor.panel.remote_key = remote_key;
      if (newKey) await editor.saveAndStay();
      return false;
    }
    editor.checkAutoProgStatus().catch((end) => log.debug('Auto programming is not complete', end));
    isSent = true;
    return true;
  }

  const steps = reactive({
    changePlans,
    sendDefault,

    get isOffered(): boolean {
      const { available_defaults, panelSupportsTemplates, autoProg } = editor;
      const hasTemplates = panelSupportsTemplates && available_defaults.length > 0;
      return UserService.canEditSystems() && hasTemplates && !autoProg.isChecked;
    },
    /** Why none can be sent now. */
    get obstacle(): string | undefined {
      if (OnlinePanelService.isOffline(editor.controlSystem)) return 'The panel is not online yet';
      const isUnderWay = UNDER_WAY.includes(editor.autoProgStatus.Status);
      return isUnderWay ? 'A template is on its way to the panel' : undefined;
    },

    /** Stays chosen when the dialog is closed. */
    get selectedDefault(): ProgrammingTemplate | undefined {
      return editor.available_defaults.find((template) => same(template, chosen.value));
    },
    set selectedDefault(template) {
      chosen.value = template;
    },
    get key(): DefaultStep {
      const { selectedDefault } = steps;
      if (!selectedDefault) return '';
      return ProgramDefaultWorkflowService.whereToNextDefault(selectedDefault, editor.panel, {
        status_type: editor.cellular.status,
      });
    },
    get buttonText(): string | undefined {
      return BUTTONS[steps.key];
    },

    /** Does what the button says. */
    async defaultScreenButtonClick(): Promise<SimLeft | undefined> {
      const { key, selectedDefault: template } = steps;
      if (!template) return undefined;
      if (key === 'Activation') return { template, defaultSent: false };
      if (key === 'Back') {
        alerts.push({ type: 'error', text: 'Please select a rate & text plan before continuing.' });
        chosen.value = undefined;
        return undefined;
      }
      if (!(await sendDefault(template))) return undefined;
      if (key === 'Send Default:Activation') return { template, defaultSent: true };
      if (isCellular(editor.panel)) void changePlans(template);
      return undefined;
    },

    /** The dialog of the SIM was open as the session ended: `open` leads back there. */
    isAwaited: left !== undefined,
    /** True when a template was sent. */
    async open({ choice, activation }: Dialogs): Promise<boolean> {
      isSent = false;
      left ??= await openDialog<SimLeft>(choice, { editor, steps });
      if (left) await openDialog(activation, { editor, steps, left });
      left = undefined;
      // What was refused stands at its fields.
      if (editor.controlSystem.errors) editor.sysForm.check();
      return isSent;
    },
  });
  return steps;
}
