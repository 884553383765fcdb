import { findIfLost } from '@/common/api/create-once';
import type { ProgrammingTemplate, TemplateModel } from '@/common/api/templates';
import { DEALER_API_DEFAULTS } from '@/common/config/panel-concepts';
import { isProgrammedAsZQ, isSkyvaneFamily, isZNFamily } from '@/common/config/panel-models';
import { allEnded } from '@/common/lib/all-ended';
import { log } from '@/common/lib/log';
import { same, sameId } from '@/common/lib/model';
import { DealerDefaultsService } from '@/common/templates/dealer-defaults-service';
import { ProgrammingTemplateService } from '@/common/templates/programming-template-service';
import { showFailure } from '@/common/ui/failures';
import { UserService } from '@/common/session/user-service';
import { shallowReactive, shallowRef } from 'vue';
import type { ControlSystemEditor } from './editor';

export interface ProgrammingTemplates {
  /** The dealer's templates for this panel and this customer. The customer's own templates come first. */
  readonly available_defaults: readonly ProgrammingTemplate[];
  /** The template with which a new system is programmed after it was saved. */
  autoProg: { isChecked: boolean; template?: ProgrammingTemplate };
  /** To be called at the start, and after another model was chosen. */
  getDefaults(): Promise<void>;
  /** Orders the template for the current panel. Shows a refusal itself. */
  sendAutoProgramTemplate(templateName: string): Promise<void>;
}

const { ZN_DEFAULTS, ZQ_DEFAULTS } = DEALER_API_DEFAULTS;
type Kind = typeof ZN_DEFAULTS | typeof ZQ_DEFAULTS;

/** The kind and model of templates that fit a panel, by its programming type. */
function fittingFor(type: string | undefined): readonly [Kind?, TemplateModel?] {
  if (isZNFamily(type)) return [ZN_DEFAULTS, type as TemplateModel];
  if (isSkyvaneFamily(type)) return [ZQ_DEFAULTS, 'SKYVANE'];
  return isProgrammedAsZQ(type) ? [ZQ_DEFAULTS, 'ZQ580'] : [];
}

/** Orders the programming. If there is no answer, checks whether the cloud has a newer order than before. */
export async function orderTemplate(
  { dealerService, panel, autoProgStatus }: Pick<ControlSystemEditor, 'dealerService' | 'panel' | 'autoProgStatus'>,
  ...how: [templateName: string, useAutoProgramTiming?: boolean]
): Promise<void> {
  const before = autoProgStatus.SchedulerJobGroupId ?? null;
  await findIfLost<unknown>(dealerService.submitAutoProgramming(panel, ...how), async () => {
    const order = await dealerService.getAutoProgStatus(panel.id!);
    return order.SchedulerJobGroupId === before ? undefined : order;
  });
}

export function programmingTemplates(editor: ControlSystemEditor): ProgrammingTemplates {
  const dealer_id = UserService.dealer_id!;
  const chosen = shallowRef<ProgrammingTemplate>();
  /** The dealer's templates of each kind, after they were read. */
  const all = shallowReactive<{ [K in Kind]?: readonly ProgrammingTemplate[] }>({});
  const fitting = () => fittingFor(editor.panel.programming_type);
  const isOwn = ({ customer_id }: ProgrammingTemplate) => sameId(customer_id, editor.controlSystem.customer_id);

  async function readKind(kind?: Kind): Promise<void> {
    if (kind === ZN_DEFAULTS) all[kind] ??= await DealerDefaultsService.getAllDefaults(dealer_id, kind);
    if (kind === ZQ_DEFAULTS) all[kind] ??= await ProgrammingTemplateService.getProgTpls(dealer_id, kind);
  }
  /**
   * Reads all kinds for a new system, before its model is chosen: else the field for them would appear later, and move
   * those below it while the user is about to press one.
   */
  async function read(): Promise<void> {
    if (!UserService.canEditSystems()) return;
    await allEnded(
      editor.controlSystem.isNew ? [readKind(ZN_DEFAULTS), readKind(ZQ_DEFAULTS)] : [readKind(fitting()[0])],
    );
  }

  return {
    get available_defaults() {
      const [kind, model] = fitting();
      const templates = (kind && all[kind]) ?? [];
      return templates
        .filter((template) => template.hardware_model === model && (isOwn(template) || sameId(template.customer_id, 0)))
        .sort((one, other) => Number(isOwn(other)) - Number(isOwn(one)));
    },
    autoProg: {
      isChecked: false,
      get template() {
        return editor.available_defaults.find((template) => same(template, chosen.value));
      },
      set template(template) {
        chosen.value = template;
      },
    },
    async getDefaults() {
      await read().catch((failure) => log.debug('The templates could not be read', failure));
      const { available_defaults: offered, autoProg, panel } = editor;
      if (!autoProg.template && panel.hardware_model) autoProg.template = offered.find(isOwn);
    },
    async sendAutoProgramTemplate(templateName) {
      try {
        await orderTemplate(editor, templateName, true);
      } catch (failure) {
        showFailure(failure, 'Could not send AutoProgramming');
      }
    },
  };
}
