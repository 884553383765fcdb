import { hasStatus, transport } from '@/common/api/http';
import { log } from '@/common/lib/log';
import { singleFlight } from '@/common/lib/single-flight';
import { stateChange } from '@/common/router/current';
import { useIntervalFn } from '@vueuse/core';
import type { FrontEnd } from './reopen';
import { UserService } from './user-service';
import { outsideHoursReason } from './working-hours';

const HALF_A_MINUTE = 30_000;
const FIVE_MINUTES = 300_000;

/** Counts over all screens, as people on the phone seldom stay on one for long. */
let lastRead = Date.now();
/** The screen that was opened with other rights than the user has now. */
let outdated: unknown;

const read = singleFlight(
  () => UserService.auth_token,
  async () => {
    const { updateRights } = await import('./current-user');
    if (await updateRights()) outdated = stateChange;
    lastRead = Date.now();
  },
);

/**
 * Reads the user's rights regularly, so that what the office changes applies without a new sign-in. The open screen then
 * opens anew, with its unsaved text, or is left. Outside the hours of a custom role this reads more often, as the user is
 * waiting, and screens stay as they are.
 */
export function useCurrentRights(frontEnd: FrontEnd): void {
  async function look(): Promise<void> {
    if (!UserService.user) return;
    try {
      if (outsideHoursReason() || Date.now() - lastRead >= FIVE_MINUTES) await read();
    } catch (failure) {
      log.debug(failure);
      if (hasStatus(failure, 401)) await transport.refused?.();
    }
    if (!outdated || outdated !== stateChange || outsideHoursReason()) return;
    const { reopen } = await import('./reopen');
    if (await reopen(frontEnd)) outdated = undefined;
  }
  useIntervalFn(() => look().catch(log.debug), HALF_A_MINUTE, { immediateCallback: true });
}
