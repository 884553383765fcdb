import { NearestTechAPI } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';
import { named } from '@/common/ui/failures';

export const NearestTechService = {
  /** Who is nearest to the panel. Without an `id` it is nobody. */
  retrieveNearestTech: (dealer_id: Id, panel_id: Id) =>
    named('There was an error retriving nearest technician', NearestTechAPI.getTechs({ dealer_id, panel_id })),
};
