import { hasStatus } from '@/common/api/http';
import { noteChange } from '@/common/router/current';
import type { Decision, StateChange } from '@/common/router/router';
import { isForUser } from '@/common/session/allowed';
import { watchForOutage } from '@/common/session/outage';
import { reopening } from '@/common/session/reopening';
import { UserService } from '@/common/session/user-service';
import { endSession } from '@/common/session/return-place';
import { outsideHoursReason } from '@/common/session/working-hours';
import { mayLeave, untilSaved } from '@/common/ui/leaving';

/** The states that open without a session. */
const OPEN = ['login', 'resetPassword', 'pinEntry'];

/** The values of `UserService.currentState`: the first row whose text is part of the state's name counts. */
const CONTEXTS = [
  ['dealer.customer.controlsystem', 'controlsystem'],
  ['dealer.customer', 'customer'],
  ['programming', 'programming'],
] as const;

/** States that have no screen. */
const WITHOUT_SCREEN = [
  'edit-gps',
  'passwordConfirmation',
  'dealer.tools',
  'tech-tools',
  'dealer.customer.controlsystem.onDemandMonitoring',
  'dealer.customer.controlsystem.sensorActivity',
];
/** Outside the hours of the user's role, the cloud refuses all that the screens of a customer need. */
const isClosed = (next: string) => outsideHoursReason() !== undefined && next.startsWith('dealer.customer.');
/** Opens the home screen instead of a state that has no screen, or that this user may not open now. */
const onwards = ({ next }: StateChange): Decision =>
  WITHOUT_SCREEN.includes(next) || isClosed(next) || !isForUser(next)
    ? { to: 'dealer.home', params: { dealer_id: String(UserService.dealer_id) } }
    : undefined;

/** Runs before every change of screen on the phone. */
export async function guard(change: StateChange, asked: () => void): Promise<Decision> {
  // If the session has ended or the user's rights have changed, unsaved text is kept, so there is nothing to ask.
  if (UserService.isAuthenticated() && !reopening.isOn && !(await mayLeave(undefined, change))) return false;
  if (change.current !== 'login') asked(); // the sign-in screen must accept text, as typing cancels a running sign-in
  noteChange(change);
  await untilSaved(change);
  void watchForOutage(change, 'login', 'serverStatus');
  const { next, nextParams } = change;
  UserService.currentState = CONTEXTS.find(([part]) => next.includes(part))?.[1] ?? 'dealer';

  if (OPEN.includes(next)) return undefined;
  const toLogin: Decision = { to: 'login', params: nextParams };
  if (!UserService.isAuthenticated()) return toLogin;
  if (UserService.user) return onwards(change);
  // After a reload, the user and their rights must be known before a screen opens.
  const [{ LoginService }, { prefetchSystem }] = await Promise.all([
    import('@/common/sign-in/login-service'),
    import('@/common/systems/prefetch-system'),
  ]);
  const { email } = UserService;
  prefetchSystem(nextParams, true);
  try {
    await LoginService.enterFieldkit();
    return onwards(change);
  } catch (failure) {
    if (UserService.isAuthenticated()) throw failure; // the cloud did not answer, so the session stays
    if (hasStatus(failure, 401)) endSession(change, email);
    return toLogin;
  }
}
