import { NearestTechAPI } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';
import { named } from '@/common/ui/failures';

export const NearestTechService = {
  /** The technician nearest to the panel. An answer without an `id` means nobody. */
  retrieveNearestTech: (dealer_id: Id, panel_id: Id) =>
    named('There was an error retriving nearest technician', NearestTechAPI.getTechs({ dealer_id, panel_id })),
};
