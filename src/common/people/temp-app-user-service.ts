import type { Id } from '@/common/api/odata';
import { TempAppUserAPI } from '@/common/api/people';
import type { ControlSystem } from '@/common/api/systems';
import { TEMP_DEALER_APP_USER } from '@/common/config/workflow';
import { UserService } from '@/common/session/user-service';

/** Temporary logins, with which a dealer's people use the end-user app of a system as its customer. */
export const TempAppUserService = {
  /** Starts the job that creates the login. Use `getStatus` to follow it. */
  async create(
    system: (Pick<ControlSystem, 'panels'> & { panel_index?: number }) | undefined,
    hoursToLive?: number | string,
  ) {
    if (!system) throw new Error('There is no system to sign in to');
    const hours = Number(hoursToLive);
    return TempAppUserAPI.create({
      AuthToken: UserService.auth_token,
      PanelId: system.panels[system.panel_index ?? 0].id,
      HoursTillDestruction: hours > 0 ? hours : TEMP_DEALER_APP_USER.DEFAULT_HOURS_TO_LIVE,
    });
  },
  getStatus: (groupId: Id) => TempAppUserAPI.getStatus({ groupId }),
};
