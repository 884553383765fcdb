import type { Id } from '@/common/api/odata';
import { type DealerDefaults, DealerDefaultsAPI } from '@/common/api/templates';

/** What a dealer has set for new systems: templates to program panels with, and how the end-user app starts. */
export const DealerDefaultsService = {
  /** By name. */
  async getAllDefaults(dealer_id: Id, resource: 'zn_defaults') {
    const templates = await DealerDefaultsAPI.indexDefaults({ dealer_id, resource });
    return templates.sort((one, other) => one.name.localeCompare(other.name));
  },

  /** Without an id it is the one record that a dealer has of this kind; a 404 says that nothing is stored. */
  getDealerDefaults: <Kind extends keyof DealerDefaults>(dealer_id: Id, resource: Kind, id: Id | null) =>
    DealerDefaultsAPI.showDefault({ dealer_id, resource, id }) as Promise<DealerDefaults[Kind]>,
};
