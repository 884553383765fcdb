import { isUnanswered } from '@/common/api/http';
import type { ProgrammingTemplate, TemplateData } from '@/common/api/templates';
import { log } from '@/common/lib/log';
import { saysSame } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepDraft, takeDrafts } from '@/common/ui/leaving';
import { openDialog } from '@/common/ui/popups';
import { type Component, reactive, ref } from 'vue';
import { OnlinePanelService } from '../online-panel-service';
import { isOnItsWay } from './auto-prog-status';
import { isCellular } from './model-rules';
import { type DefaultStep, ProgramDefaultWorkflowService } from './default-workflow';
import type { ControlSystemEditor } from './editor';
import { findSimAgain } from './saving';
import { storedSystem } from './stored';
import { orderTemplate } from './templates';

/** The work on the SIM that is left after the template dialog has closed. */
export interface SimLeft {
  readonly template: ProgrammingTemplate;
  /** The template was already sent. */
  readonly defaultSent: boolean;
}
/** The two dialogs. Both get `editor` and `steps`, the second one also `left`. */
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
/** The names under which the open dialogs are kept when the session ends. */
const CHOICE = 'chosen template';
const SIM = 'SIM of a programmed panel';

/** Errors can only be fixed if there was an answer that named them. */
export function tellRefusal(editor: ControlSystemEditor, json: unknown = editor.controlSystem.errors): void {
  const isAnswered = json && !isUnanswered(json);
  const text = isAnswered ? 'Please fix errors before selecting a default.' : 'The template could not be sent';
  alerts.push({ type: 'error', text, json });
}

/** The remote key that the template gives the panel. Undefined if the panel keeps its own. */
function remoteKeyOf(template: ProgrammingTemplate): string | undefined {
  if ('remote_options' in template) return template.remote_options.crypt_key || undefined;
  if (!template.template_data) return undefined;
  const { RemoteOptions, enabled } = JSON.parse(template.template_data) as Partial<TemplateData>;
  const isLeftOut = enabled?.Panel?.remote_options?.crypt_key === false;
  return (!isLeftOut && (RemoteOptions?.remote_options?.crypt_key as string)) || undefined;
}

export type TemplateSteps = ReturnType<typeof useTemplateSteps>;

/** Programs the panel from one of the dealer's templates, and activates its SIM before or after that. */
export function useTemplateSteps(editor: ControlSystemEditor) {
  const [waiting] = takeDrafts<number | undefined>(CHOICE);
  const chosen = ref(waiting);
  let isChoosing = false;
  keepDraft(CHOICE, () => (isChoosing && chosen.value ? [chosen.value] : []));
  let isSent = false;
  let [left] = takeDrafts<SimLeft | undefined>(SIM);
  keepDraft(SIM, () => (left ? [left] : []));

  /** Changes the plans of the SIM to those of the template, if the template has both. */
  async function changePlans({ rate_plan, text_plan }: ProgrammingTemplate): Promise<void> {
    const { cellular } = editor;
    const { sim } = cellular;
    if (!rate_plan || !text_plan) return;
    // LTE modems have no package.
    if (sim.selected_rate_plan === rate_plan && (sim.isLTE || sim.selected_text_plan === text_plan)) return;
    Object.assign(sim, { selected_rate_plan: rate_plan, selected_text_plan: text_plan });
    const reason = await cellular.modifySIM();
    if (reason) alerts.push({ type: 'error', text: `The plan of the SIM was not changed: ${reason}` });
    await findSimAgain(cellular);
  }

  /**
   * False if the system or the order was refused, which the user has been told. The system's old remote key is then
   * restored.
   */
  async function sendDefault(template: ProgrammingTemplate): Promise<boolean> {
    const { remote_key } = editor.panel;
    const newKey = remoteKeyOf(template);
    if (newKey) editor.panel.remote_key = newKey;
    if (!(await editor.saveAndStay())) {
      editor.panel.remote_key = remote_key;
      tellRefusal(editor);
      return false;
    }
    if (newKey && !saysSame(storedSystem(editor).panel?.remote_key, newKey)) {
      editor.panel.remote_key = remote_key; // the panel has refused it, which the user has been told
      return false;
    }
    try {
      await orderTemplate(editor, template.name);
    } catch (failure) {
      tellRefusal(editor, failure);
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
    /** The reason why no template can be sent now. */
    get obstacle(): string | undefined {
      if (OnlinePanelService.isOffline(editor.controlSystem)) return 'The panel is not online yet';
      return isOnItsWay(editor.autoProgStatus) ? 'A template is on its way to the panel' : undefined;
    },

    /** The choice stays when the dialog is closed. */
    get selectedDefault(): ProgrammingTemplate | undefined {
      return editor.available_defaults.find(({ Id }) => Id === chosen.value);
    },
    set selectedDefault(template) {
      chosen.value = template?.Id;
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

    /** The work of the dialog's main button. */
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

    /** Whether one of the dialogs was open when the session ended, with something in it. `open` then opens it again. */
    hasDraft: (waiting ?? left) !== undefined,
    /** True if a template was sent. */
    async open({ choice, activation }: Dialogs): Promise<boolean> {
      isSent = false;
      isChoosing = left === undefined;
      left ??= await openDialog<SimLeft>(choice, { editor, steps });
      isChoosing = false;
      if (left) await openDialog(activation, { editor, steps, left });
      left = undefined;
      // Shows refusals at their fields.
      if (editor.controlSystem.errors) editor.sysForm.check();
      return isSent;
    },
  });
  return steps;
}
