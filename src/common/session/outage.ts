import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';

/**
 * During a declared outage, leads the user to the outage screen, except from the sign-in page. True if there is an
 * outage.
 */
export async function watchForOutage(
  { next, current }: StateChange,
  login: 'login' | 'page.login',
  screen: 'serverStatus' | 'page.serverStatus',
): Promise<boolean> {
  if (next === login || [next, current].includes(screen)) return false;
  try {
    const { PulseService } = await import('./server-status');
    const status = await PulseService.getServerStatus();
    if (status?.outage) void states.go(screen);
    return status?.outage === true;
  } catch (failure) {
    log.debug(failure);
    return false;
  }
}
