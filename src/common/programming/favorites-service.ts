import { JobService, type OnProgress } from '@/common/api/job-service';
import type { Id } from '@/common/api/odata';
import { FavoritesAPI } from '@/common/api/panels';

/** A panel's favorites: settings of several Z-Wave devices that are applied together. */
export const FavoritesService = {
  getFavorites: (panel_id: Id) => FavoritesAPI.index({ panel_id }),
  async refresh(panel_id: Id, onProgress?: OnProgress) {
    const { job } = await FavoritesAPI.refresh({ panel_id });
    return JobService.process(job.uuid, onProgress);
  },
};
