import type { Id } from '@/common/api/odata';
import { type PanelImageTemplate, ProgrammingTemplateAPI } from '@/common/api/templates';

/** Templates that are cut out of the programming of a panel. */
export const ProgrammingTemplateService = {
  getProgTpls: (dealer_id: Id, resource: 'programmingTemplates'): Promise<PanelImageTemplate[]> =>
    ProgrammingTemplateAPI.getProgTpls({ dealer_id, resource }),
};
