import { hasStatus, transport } from '@/common/api/http';
import { log } from '@/common/lib/log';
import { singleFlight } from '@/common/lib/single-flight';
import { stateChange } from '@/common/router/current';
import { whenBack } from '@/common/ui/when-back';
import { useIntervalFn } from '@vueuse/core';
import { watch } from 'vue';
import type { FrontEnd } from './reopen';
import { UserService } from './user-service';
import { outsideHoursReason } from './working-hours';

const TEN_SECONDS = 10_000;
const HALF_A_MINUTE = 30_000;
const FIVE_MINUTES = 300_000;

/** When the rights were last asked for. Counts over all screens, as people on the phone seldom stay on one for long. */
let askedAt = Date.now();
/** Whether there is a reason to ask again soon: a refused call, a return to the window, or no answer the last time. */
let isInDoubt = false;
/** The screen that was opened with other rights than the user has now. */
let outdated: unknown;

const read = singleFlight(
  () => UserService.auth_token,
  async () => {
    askedAt = Date.now();
    isInDoubt = true;
    const { updateRights } = await import('./current-user');
    if (await updateRights()) outdated = stateChange;
    isInDoubt = false;
  },
);

/**
 * Reads the user's rights regularly, when the cloud has refused a call, and when the user returns to the window. So what
 * the office changes applies without a new sign-in: the open screen opens anew, with its unsaved text, or is left. Outside
 * the hours of a custom role this reads more often, as the user is waiting, and screens stay as they are.
 */
export function useCurrentRights(frontEnd: FrontEnd): void {
  async function look(): Promise<void> {
    if (!UserService.user) return;
    try {
      const pause = isInDoubt || outsideHoursReason() ? TEN_SECONDS : FIVE_MINUTES;
      if (Date.now() - askedAt >= pause) await read();
    } catch (failure) {
      log.debug(failure);
      if (hasStatus(failure, 401)) await transport.refused?.();
    }
    if (!outdated || outdated !== stateChange || outsideHoursReason()) return;
    const { reopen } = await import('./reopen');
    if (await reopen(frontEnd)) outdated = undefined;
  }
  async function doubt(): Promise<void> {
    isInDoubt = true;
    await look();
  }
  useIntervalFn(() => look().catch(log.debug), HALF_A_MINUTE, { immediateCallback: true });
  whenBack(doubt);
  watch(
    () => transport.denials,
    () => doubt().catch(log.debug),
  );
}
