import { hasStatus } from '@/common/api/http';
import { noteChange } from '@/common/router/current';
import type { Decision, StateChange } from '@/common/router/router';
import { isForUser } from '@/common/session/allowed';
import { watchForOutage } from '@/common/session/outage';
import { UserService } from '@/common/session/user-service';
import { endSession } from '@/common/session/way-back';
import { closedBecause } from '@/common/session/working-hours';
import { mayLeave } from '@/common/ui/leaving';

/** What opens without a session. */
const OPEN = ['login', 'resetPassword', 'pinEntry'];

/** What the menu is about: the first part that the state's name holds. */
const CONTEXTS = [
  ['dealer.customer.controlsystem', 'controlsystem'],
  ['dealer.customer', 'customer'],
  ['programming', 'programming'],
] as const;

/** States without a screen of their own. */
const WITHOUT_SCREEN = [
  'edit-gps',
  'passwordConfirmation',
  'dealer.tools',
  'tech-tools',
  'dealer.customer.controlsystem.onDemandMonitoring',
  'dealer.customer.controlsystem.sensorActivity',
];
/** Outside the hours of a role nothing of a customer loads. */
const isClosed = (next: string) => closedBecause() !== undefined && next.startsWith('dealer.customer.');
/** The home screen opens instead of what is none, or not for this user now. */
const onwards = ({ next }: StateChange): Decision =>
  WITHOUT_SCREEN.includes(next) || isClosed(next) || !isForUser(next)
    ? { to: 'dealer.home', params: { dealer_id: String(UserService.dealer_id) } }
    : undefined;

/** Stands before every screen of the phone. */
export async function guard(change: StateChange, asked: () => void): Promise<Decision> {
  // Who has no session any more loses nothing by an answer.
  if (UserService.isAuthenticated() && !(await mayLeave(undefined, change))) return false;
  if (change.current !== 'login') asked(); // there, text gives up the sign-in
  noteChange(change);
  void watchForOutage(change, 'login', 'serverStatus');
  const { next, nextParams } = change;
  UserService.currentState = CONTEXTS.find(([part]) => next.includes(part))?.[1] ?? 'dealer';

  if (OPEN.includes(next)) return undefined;
  const toLogin: Decision = { to: 'login', params: nextParams };
  if (!UserService.isAuthenticated()) return toLogin;
  if (UserService.user) return onwards(change);
  // After a reload: no screen opens before it is known who uses it and what they may do.
  const [{ LoginService }, { askAhead }] = await Promise.all([
    import('@/common/sign-in/login-service'),
    import('@/common/systems/ask-ahead'),
  ]);
  const { email } = UserService;
  askAhead(nextParams, true);
  try {
    await LoginService.enterFieldkit();
    return onwards(change);
  } catch (failure) {
    if (UserService.isAuthenticated()) throw failure; // the cloud did not answer: the session stays
    if (hasStatus(failure, 401)) endSession(change, email);
    return toLogin;
  }
}
