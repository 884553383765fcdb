/*
 * Stores parts of a panel's programming as templates and reads, replaces or deletes them through
 * the API. Creating and updating both take the values from the panel as it is now, and pass
 * through withImage, which turns them into the record to be sent.
 */
import type { Id } from '@/common/api/odata';
import { type PanelImageTemplate, ProgrammingTemplateAPI, type TemplateData } from '@/common/api/templates';
import type { Panel } from '@/common/programming/panel';
import { imageOf, receiverCommunicationOf } from './template-data';

type Kind = 'programmingTemplates';
type Enabled = TemplateData['enabled'];

/** The template with the panel's values for the included fields. */
function withImage<T extends Partial<PanelImageTemplate>>(template: T, panel: Panel, enabled: Enabled) {
  // Both derived fields come from this one image, so receiver_communication can't disagree with
  // the stored data.
  const image = imageOf(panel, enabled);
  // These fields come after the spread, so they replace what the template held before. The choice
  // of fields is stored with the image.
  return {
    ...template,
    template_data: JSON.stringify({ ...image, enabled } satisfies TemplateData),
    receiver_communication: receiverCommunicationOf(image),
  };
}

/** Templates that are parts of a panel's programming. */
export const ProgrammingTemplateService = {
  newProgTpl: (dealer_id: Id, resource: Kind): Promise<Omit<PanelImageTemplate, 'Id'>> =>
    ProgrammingTemplateAPI.newProgTpl({ dealer_id, resource }),
  getProgTpls: (dealer_id: Id, resource: Kind): Promise<PanelImageTemplate[]> =>
    ProgrammingTemplateAPI.getProgTpls({ dealer_id, resource }),
  createProgTpl: (panel: Panel, enabled: Enabled, template: Omit<PanelImageTemplate, 'Id'>, resource: Kind) =>
    ProgrammingTemplateAPI.createProgTpl(withImage(template, panel, enabled), { resource }),
  // The image is rebuilt from the given panel, so an update needs a panel that holds the wanted
  // values.
  updateProgTpl: (dealer_id: Id, panel: Panel, enabled: Enabled, template: PanelImageTemplate, resource: Kind) =>
    ProgrammingTemplateAPI.updateProgTpl(withImage(template, panel, enabled), { dealer_id, resource }),
  destroyProgTpl: (dealer_id: Id, id: Id, resource: Kind) =>
    ProgrammingTemplateAPI.destroyProgTpl({ dealer_id, resource, id }),
};
