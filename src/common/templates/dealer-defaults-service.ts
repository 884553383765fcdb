import type { Id } from '@/common/api/odata';
import { type DealerDefaults, DealerDefaultsAPI } from '@/common/api/templates';

type Kind = keyof DealerDefaults;
/** A record that was not saved yet, and has no id. */
export type New<Default> = Omit<Default, 'Id' | 'id'> & { isNew?: true };

/** A dealer's defaults for new systems: templates for programming panels, and settings of the end-user app. */
export const DealerDefaultsService = {
  /** By name. */
  async getAllDefaults(dealer_id: Id, resource: 'zn_defaults') {
    const templates = await DealerDefaultsAPI.indexDefaults({ dealer_id, resource });
    return templates.sort((one, other) => one.name.localeCompare(other.name));
  },

  /** A blank record to edit. */
  async newDealerDefaults<K extends Kind>(dealer_id: Id, resource: K): Promise<New<DealerDefaults[K]>> {
    const blank = await DealerDefaultsAPI.newDefault({ dealer_id, resource });
    return { ...(blank as DealerDefaults[K]), isNew: true };
  },

  /** Without an id, for kinds with only one record. Rejects with 404 if nothing is saved. */
  getDealerDefaults: <K extends Kind>(dealer_id: Id, resource: K, id: Id | null) =>
    DealerDefaultsAPI.showDefault({ dealer_id, resource, id }) as Promise<DealerDefaults[K]>,

  createDealerDefaults: <K extends Kind>(dealer_id: Id, resource: K, record: New<DealerDefaults[K]>) =>
    DealerDefaultsAPI.createDefault(record as Partial<DealerDefaults[K]>, { dealer_id, resource }) as Promise<
      DealerDefaults[K]
    >,
  updateDealerDefaults: <K extends Kind>(dealer_id: Id, resource: K, record: DealerDefaults[K]) =>
    DealerDefaultsAPI.updateDefault(record, { dealer_id, resource }) as Promise<DealerDefaults[K]>,

  /** Without an id, for kinds with only one record. */
  deleteDealerDefaults: (dealer_id: Id, resource: Kind, id?: Id) =>
    DealerDefaultsAPI.destroyDefault({ dealer_id, resource, ...(id !== undefined && { id }) }),
};
