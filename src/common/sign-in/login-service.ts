import { signInWords } from './sign-in-words';
import { DealerV2API } from '@/common/api/dealers';
import { HttpFailure, hasStatus } from '@/common/api/http';
import { CustomRolesAPI } from '@/common/api/roles';
import { AboutMeV2API, AuthenticationAPI, SignInAPI } from '@/common/api/sign-in';
import type { User } from '@/common/api/people';
import { ImagesService } from '@/common/api/images';
import { addRole } from '@/common/session/current-user';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { type SignedInUser, UserService } from '@/common/session/user-service';

/** Kinds of login and their roles, in ascending order of authority. Roles that are not listed have the least. */
const AUTHORITY: readonly (readonly [type: string, roles: readonly string[]])[] = [
  ['customer', ['admin']],
  ['dealer', ['sales_person', 'sales_manager', 'technician', 'operator', 'admin']],
  ['supervisor', ['operator', 'admin']],
];

function authorityOf({ accessible_type, role }: User): number {
  const kind = AUTHORITY.findIndex(([type]) => type === accessible_type.toLowerCase());
  return kind < 0 ? 0 : kind * 10 + AUTHORITY[kind][1].indexOf(role ?? '') + 1;
}

const highest = (users: readonly User[]): User =>
  users.reduce((best, user) => (authorityOf(user) > authorityOf(best) ? user : best));

/** The logins in the cloud's answer. Throws if there are none. */
function loginsIn(answer: readonly { user: User }[]): User[] {
  if (!answer.length) throw new HttpFailure(401);
  return answer.map(({ user }) => user);
}

/** Sends all calls that the session needs for this user at once, before their answers are needed. */
function prefetchDealer(user: User): void {
  const { id, accessible_id: dealer_id } = user;
  if (!UserService.isDealerAccessible(user)) return;
  if (CustomRolesService.mayHaveCustomRole(user)) CustomRolesAPI.getRoleOfUser.prefetch({ dealer_id, data_id: id });
  DealerV2API.indexDealers.prefetch();
  DealerV2API.show.prefetch({ dealer_id });
}

/** The first screen of the site for a user. */
export interface Home {
  to:
    | 'app.dealer.search'
    | 'app.dealer.dealers'
    | 'app.dealer.dashboard'
    | 'app.dealer.dealer-invoices-download'
    | 'page.vvhold';
  toParams?: Record<string, string | number>;
}

const NOT_AUTHORIZED = 'not authorized';

/** The first screen of the site for a user. Rejects with the reason if they may not use the site. */
export async function findHome(user: User, isStillIn = UserService.holdSession()): Promise<Home> {
  const { accessible_type, accessible_id: dealer_id, role } = user;
  const type = accessible_type.toLowerCase();
  if (type === 'supervisor')
    return { to: 'app.dealer.search', toParams: { dealer_id, criteria: 'Dealers', parameter: '' } };
  if (type !== 'dealer') throw NOT_AUTHORIZED;
  if (role?.toLowerCase() === 'video_verifier') return { to: 'page.vvhold' };
  if (role?.toLowerCase() === 'accountant')
    return { to: 'app.dealer.dealer-invoices-download', toParams: { dealer_id } };

  prefetchDealer(user);
  const me = await LoginService.getMyInformation().catch(() => {
    throw 'error getting user information';
  });
  if (!isStillIn()) throw 'STALE_STATE_CALL';
  await LoginService.signInDealerUser(me);
  const limits = UserService.user?.customRole;
  if (limits && (me.role === 'technician' || !limits.user_auth_permissions.tradewell)) throw NOT_AUTHORIZED;
  if (!UserService.canLoginToTradewell()) throw 'outside your working hours';
  const to = UserService.isParentDealerLogin() ? 'app.dealer.dealers' : 'app.dealer.dashboard';
  return { to, toParams: { dealer_id: me.accessible_id } };
}

/** Signing in, on both front ends. The session itself is `UserService`. */
export const LoginService = {
  /** Only checks the password. Rejects with a message for the user. */
  async signIn(email: string, password: string) {
    try {
      return await SignInAPI.login({ user: { email, password } });
    } catch (failure) {
      throw signInWords(failure);
    }
  },

  getVLAPISignInErrorDescriptor: signInWords,

  /** Signs in with a password. Returns the person's login with the highest authority. */
  async getHighestAuthorityUser(email: string, password: string): Promise<User> {
    return highest(loginsIn(await AuthenticationAPI.authenticate({ user: { email, password } })));
  },

  getLoggedInPerson: () => AuthenticationAPI.authenticate({}),

  /** Returns the login to which the session's token belongs. */
  async getLoggedInUser(): Promise<User> {
    const token = UserService.auth_token;
    const users = loginsIn(await LoginService.getLoggedInPerson());
    return users.find(({ authentication_token }) => authentication_token === token) ?? users[0];
  },

  async getMyInformation(auth_token = UserService.auth_token): Promise<SignedInUser> {
    const { user } = await AboutMeV2API.get({ auth_token });
    return { ...user, SizedImageURLs: ImagesService.GetAllSizeURLs(user.user_image_url) };
  },

  canLoginToFieldkit(user: User): { canLogin: boolean; loginError: string | null } {
    if (UserService.isDealerAccessible(user)) return { canLogin: true, loginError: null };
    const isDealers = user.accessible_type.toLowerCase() === 'dealer';
    return { canLogin: false, loginError: isDealers ? 'Invalid user role.' : 'Invalid user type.' };
  },

  /** Loads the user's dealer and custom role into the session. */
  async signInDealerUser(user: SignedInUser): Promise<void> {
    const isStillIn = UserService.holdSession();
    const { accessible_id: dealer_id } = user;
    prefetchDealer(user);
    // Loaded only here, as it is large and the sign-in pages don't need it.
    const { DealerService } = await import('@/common/customers/dealer-service');
    const { customRole, ...me } = await addRole(user);
    if (!isStillIn()) throw 'STALE_STATE_CALL';
    await UserService.prepForDealerUser(new DealerService({ dealer_id }), me, customRole);
  },

  /**
   * Opens the phone app for the `login` that has just signed in, or by default for the running session. Rejects with a
   * message for users who may not use the app, and ends the session. A running session continues if the cloud does not
   * answer.
   */
  async enterFieldkit(login?: User): Promise<void> {
    if (login) {
      UserService.login(login.email, login.authentication_token);
      prefetchDealer(login);
    }
    const isStillIn = UserService.holdSession();
    try {
      const me = await LoginService.getMyInformation();
      if (!isStillIn()) throw 'STALE_STATE_CALL';
      const { loginError } = LoginService.canLoginToFieldkit(me);
      if (loginError) throw loginError;
      await LoginService.signInDealerUser(me);
      const role = UserService.user?.customRole;
      if (role && !role.user_auth_permissions.fieldkit) throw 'Invalid Role';
    } catch (failure) {
      const isRefused = typeof failure === 'string' || hasStatus(failure, 401, 403);
      if (isStillIn() && (login || isRefused)) UserService.logout();
      throw failure;
    }
  },

  /**
   * The first screen of the site after the sign-in. If the user may not use the site, ends the session and rejects with
   * the reason.
   */
  async TWLoginRouter(user: User): Promise<Home> {
    const isStillIn = UserService.holdSession();
    try {
      return await findHome(user, isStillIn);
    } catch (failure) {
      if (isStillIn()) UserService.logout();
      throw failure;
    }
  },
};
