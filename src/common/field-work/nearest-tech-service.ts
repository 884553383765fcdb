import { NearestTechAPI } from '@/common/api/field-work';
import type { UserRecord } from '@/common/api/people';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

const FAILED = 'There was an error retriving nearest technician';

export const NearestTechService = {
  /** Who is nearest to the panel, the one in context unless given. Without an `id` it is nobody, also when the cloud could not tell. */
  async retrieveNearestTech(panel_id = UserService.panel_id): Promise<Partial<UserRecord>> {
    const { dealer_id } = UserService;
    try {
      return await NearestTechAPI.getTechs({ dealer_id, panel_id });
    } catch (failure) {
      log.error(FAILED, failure);
      alerts.push({ type: 'error', text: FAILED });
      return {};
    }
  },
};
