import { log } from '@/common/lib/log';
import { useIntervalFn } from '@vueuse/core';
import { CustomRolesService } from './custom-roles-service';
import { UserService } from './user-service';
import { outsideHoursReason } from './working-hours';

const HALF_A_MINUTE = 30_000;
const FIVE_MINUTES = 300_000;

/** Counts over all screens, as people on the phone seldom stay on one for long. */
let lastRead = Date.now();

/**
 * Reads the user's custom role regularly, so that rights and hours changed by the dealer apply without a new sign-in.
 * Does so more often outside its hours, as the user is waiting then.
 */
export function useCurrentRole(): void {
  async function read(): Promise<void> {
    const { user } = UserService;
    const isDue = outsideHoursReason() || Date.now() - lastRead >= FIVE_MINUTES;
    if (!user?.customRole || !isDue) return;
    lastRead = Date.now();
    const role = await CustomRolesService.getUserRole(user.accessible_id, user.id);
    if (UserService.user?.id === user.id) UserService.user.customRole = role ?? undefined;
  }
  useIntervalFn(() => read().catch(log.debug), HALF_A_MINUTE);
}
