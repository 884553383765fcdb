import { log } from '@/common/lib/log';
import { useIntervalFn } from '@vueuse/core';
import { CustomRolesService } from './custom-roles-service';
import { UserService } from './user-service';
import { outsideHoursReason } from './working-hours';

const HALF_A_MINUTE = 30_000;

async function readRole(): Promise<void> {
  const { user } = UserService;
  if (!user || !outsideHoursReason()) return;
  const role = await CustomRolesService.getUserRole(user.accessible_id, user.id);
  if (UserService.user?.id === user.id) UserService.user.customRole = role ?? undefined;
}

/** Reads the user's custom role regularly, so that hours changed by the dealer apply without a new sign-in. */
export function useNewHours(): void {
  useIntervalFn(() => readRole().catch(log.debug), HALF_A_MINUTE);
}
