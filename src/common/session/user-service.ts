import type { Dealer } from '@/common/api/dealers';
import type { User } from '@/common/api/people';
import { wire } from '@/common/api/http';
import type { RoleKey } from '@/common/api/role-keys';
import { SPECIAL_DEALERS } from '@/common/config/features';
import type { Customer } from '@/common/customers/customer';
import type { DealerService } from '@/common/customers/dealer-service';
import { tabStore } from '@/common/device/tab-store';
import { lastRun } from '@/common/lib/last-run';
import { sameId } from '@/common/lib/model';
import { nowInSchedule } from '@/common/lib/schedule-times';
import { clearServices, forgetUser, service } from '@/common/lib/service';
import { type Ref, ref, toRaw } from 'vue';
import { type CustomRole, WEEKDAY_SWITCHES } from './custom-role';
import { endElsewhere, nameSession, whenEndedElsewhere } from './open-tabs';
import { type PanelFacts, programmingOf, supportsPanelTests, supportsUpdate } from './panel-support';
import { type Right, RIGHTS, type RoleSet } from './rights';

/** The signed-in user, with what was learnt about them since. */
export interface SignedInUser extends User {
  SizedImageURLs?: Record<string, string> | null;
  customRole?: CustomRole;
}

export type DealerRecord = Partial<Dealer>;
export type DealerInContext = DealerService;
interface SystemInContext {
  readonly id?: number | null;
  /** "new" for one without an id. */
  readonly control_system_id?: Id;
  readonly name?: string | null;
  readonly panels: readonly PanelFacts[];
  readonly panel_index?: number;
  readonly services_manager?: { readonly store_user_codes?: boolean };
}

type Id = number | string;
const REQUIRED = ['email', 'accessible_type', 'accessible_id'] as const;
const isValid = (user?: Partial<User> | null): user is SignedInUser =>
  REQUIRED.every((field) => user?.[field] !== undefined && user[field] !== null);

/** The first screen opens without the service. */
async function tellAnalytics(userId: number): Promise<void> {
  const { GoogleAnalyticsService } = await import('./google-analytics-service');
  GoogleAnalyticsService.setUserId(userId);
}

/** Turns when a role's hours begin or end, so that what depends on them is drawn anew. */
const hours = ref(true);
const follow = (turn: Ref<boolean>) => turn.value;

/** Who was signed in last, also after the end of their session. Their address may be another one by now. */
let lastUser: number | undefined;

/** Of several dealers that are to come into context, the one asked for last. */
const beginDealer = lastRun();

/** The one session of a front end: who is signed in, what they work on and what they may do. */
class Session {
  email?: string;
  user?: SignedInUser;

  // What one works on. Only the router changes it, as a new screen takes its place: see "Context" below.
  readonly dealerInfo?: DealerInContext;
  readonly customerInfo?: Customer;
  readonly controlSystem?: SystemInContext;
  logoUrl?: string | null;
  /** The panel in context can be reached now. */
  panelConnected?: boolean;
  canProgramFast = false;
  canProgramFull = false;

  /** The name of the dealer that one of the maker's staff works as. */
  selectedDealer?: string;
  displayDealerOptions = false;
  /** The user's own dealer, if it has others below it, and those. */
  parentDealerInfo: { parent: Partial<DealerRecord>; dealers: DealerRecord[] } = { parent: {}, dealers: [] };

  /** What the phone's menu is about. */
  currentState?: 'dealer' | 'customer' | 'controlsystem' | 'programming';
  conceptsWithDisplay?: readonly unknown[];
  new_control_system?: boolean;
  /** Operations under way during which a panel's firmware must not be touched. */
  busyCount = 0;

  get auth_token(): string | undefined {
    return wire.auth_token;
  }
  set auth_token(token: string | undefined) {
    wire.auth_token = token;
  }

  get isBusy(): boolean {
    return this.busyCount > 0;
  }
  /** Holds `isBusy` until the work has ended, however it ends. */
  async whileBusy<T>(work: Promise<T>): Promise<T> {
    this.busyCount++;
    try {
      return await work;
    } finally {
      this.busyCount--;
    }
  }

  /** Also of a dealer whose record could not be read. */
  get dealer_id(): number | null {
    return this.dealerInfo?.id ?? (Number(this.dealerInfo?.initKeys?.dealer_id) || null);
  }
  get customer_id(): Id | undefined {
    return this.customerInfo?.id;
  }
  get control_system_id(): Id | undefined {
    return this.controlSystem?.id ?? this.controlSystem?.control_system_id;
  }
  get panel_id(): Id | undefined {
    return this.activePanel?.id ?? undefined;
  }
  get activePanel(): PanelFacts | undefined {
    return this.controlSystem?.panels[this.controlSystem.panel_index ?? 0];
  }

  // ---- Session ------------------------------------------------------------------------------------------------------

  /** Starts what the session needs while the application runs. */
  start(): void {
    wire.refused = async () => (await import('./session-end')).isSessionOver();
    whenEndedElsewhere(async () => (await import('./session-end')).leadToSignIn());
    setInterval(() => {
      hours.value = this.isInHours();
    }, 1000);
  }

  login(email: string, auth_token: string): void {
    if (auth_token !== this.auth_token) nameSession(); // under a new address the same one goes on
    this.email = email;
    this.auth_token = auth_token;
    tabStore.set('email', email);
    tabStore.set('auth_token', auth_token);
  }

  /** For work that waits: what it gets tells later whether this session still runs, and not another or none. */
  holdSession(): () => boolean {
    const token = this.auth_token;
    return () => this.auth_token === token;
  }

  /** Ends the session. Every service drops what belonged to it. */
  logout(): void {
    tabStore.clear();
    this.initialize();
    clearServices();
  }
  /** The user goes, and nothing waits for them to come back. */
  signOut(): void {
    endElsewhere();
    this.logout();
    forgetUser();
  }

  initialize(): void {
    this.email = undefined;
    this.auth_token = undefined;
    this.user = undefined;
    beginDealer();
    Object.assign(this, { dealerInfo: undefined, customerInfo: undefined, controlSystem: undefined });
    this.logoUrl = undefined;
    this.panelConnected = undefined;
    this.canProgramFast = false;
    this.canProgramFull = false;
    this.selectedDealer = undefined;
    this.displayDealerOptions = false;
    this.parentDealerInfo = { parent: {}, dealers: [] };
    this.busyCount = 0;
  }

  isAuthenticated(): boolean {
    return Boolean(this.email && this.auth_token) || this.loadAuthFromCache();
  }

  /** After a reload of the page the session goes on. */
  loadAuthFromCache(): boolean {
    const [email, token] = [tabStore.get('email'), tabStore.get('auth_token')];
    if (!email || !token) return false;
    this.email = email;
    this.auth_token = token;
    return true;
  }

  /** False for a record that is no user's; then nobody is signed in. */
  setUser(user: Partial<SignedInUser>): boolean {
    if (!isValid(user)) {
      this.user = undefined;
      return false;
    }
    if (lastUser !== undefined && !sameId(lastUser, user.id)) forgetUser();
    lastUser = user.id;
    this.user = user;
    this.email = user.email;
    if (user.id) void tellAnalytics(user.id);
    this.setDisplayDealerOptions();
    return true;
  }

  async prepForDealerUser(dealerInfo: DealerInContext, user: SignedInUser, role?: CustomRole | null): Promise<void> {
    if (!dealerInfo?.initKeys || !isValid(user) || user.accessible_type.toLowerCase() !== 'dealer') throw 'bad request';
    const isStillIn = this.holdSession();
    const [answers] = await Promise.all([
      this.isDealerAccessible(user) ? dealerInfo.getDealersForUser() : [],
      this.setDealerInfo(dealerInfo),
    ]);
    if (!isStillIn()) throw 'STALE_STATE_CALL';
    this.setUser(user);
    if (!this.isDealerAccessible()) return;
    if (role) (this.user as SignedInUser).customRole = role;
    const reachable = answers.map(({ dealer }) => dealer);
    const dealers = reachable.filter(({ parent_id }) => sameId(parent_id, user.accessible_id));
    const parent = dealers.length ? reachable.find(({ id }) => sameId(id, user.accessible_id)) : undefined;
    this.parentDealerInfo = { parent: parent ?? {}, dealers };
  }

  // ---- Context ------------------------------------------------------------------------------------------------------

  /** For a sign-in. The dealer before stays until this one has come. */
  async setDealerInfo(wanted?: DealerInContext): Promise<DealerInContext> {
    if (!wanted) throw 'No dealer info';
    const isLate = beginDealer();
    const dealer = await this.readDealer(wanted);
    if (!isLate()) this.enterDealer(dealer);
    return dealer;
  }

  /** One that is in context already is not read again by its id. By whichever way it was found, its record stays one. */
  async readDealer(wanted: DealerInContext): Promise<DealerInContext> {
    const isThere = (id: unknown) => this.dealerInfo?.id && sameId(this.dealerInfo.id, id);
    if (isThere(wanted.initKeys?.dealer_id)) return this.dealerInfo!;
    const { dealer } = await wanted.get();
    return isThere(dealer.id) ? Object.assign(this.dealerInfo!, wanted) : wanted;
  }

  enterDealer(dealer: DealerInContext): void {
    beginDealer();
    if (toRaw(this.dealerInfo) === toRaw(dealer)) return;
    Object.assign(this, { dealerInfo: dealer });
    this.logoUrl = dealer.website_logo;
  }
  setCustomerInfo(customerInfo?: Customer): void {
    Object.assign(this, { customerInfo });
  }
  setControlSystem(controlSystem?: SystemInContext): void {
    Object.assign(this, { controlSystem });
  }

  /** The same user there, or with the role that they have by now: what may they do? */
  at(place: Partial<Pick<Session, 'user' | 'dealerInfo' | 'controlSystem'>>): typeof UserService {
    const there = Object.assign(Object.create(Session.prototype), toRaw(this), place);
    there.setProgramming(there.activePanel);
    return there;
  }

  setProgramming(panel?: PanelFacts): void {
    const { fast, full } = programmingOf(panel);
    this.canProgramFast = fast;
    this.canProgramFull = full;
  }

  // ---- Acting as another dealer -------------------------------------------------------------------------------------

  setDisplayDealerOptions(): void {
    if (this.user) this.displayDealerOptions = !this.isSupervisorAccessible() || Boolean(this.selectedDealer);
  }

  async setSelectedDealer(dealerInfo?: DealerInContext): Promise<void> {
    if (!this.isSupervisorAccessible()) return;
    if (!dealerInfo) throw 'No dealer service';
    this.selectedDealer = (await this.setDealerInfo(dealerInfo)).name;
    this.setDisplayDealerOptions();
  }

  async unsetSelectedDealer(dealerInfo?: DealerInContext): Promise<void> {
    if (!this.isSupervisorAccessible()) return;
    if (!dealerInfo) throw 'No dealer service';
    await this.setDealerInfo(dealerInfo);
    this.selectedDealer = undefined;
    this.setDisplayDealerOptions();
  }

  isParentDealerLogin(): boolean {
    return this.isDealerAccessible() && this.parentDealerInfo.parent.id !== undefined;
  }
  onParentDealer(): boolean {
    return sameId(this.parentDealerInfo.parent.id, this.dealer_id);
  }
  notParentDealerOnSelf(): boolean {
    return !this.isParentDealerLogin() || !this.onParentDealer();
  }
  notParentDealerNotOnSelf(): boolean {
    return !this.isParentDealerLogin() || this.onParentDealer();
  }
  parentDealerOnChild(): boolean {
    return this.isParentDealerLogin() && !this.onParentDealer();
  }
  parentDealerOnChildAndCanViewInvoices(): boolean {
    return this.parentDealerOnChild() && this.parentDealerInfo.parent.allow_billing === true;
  }

  // ---- Roles --------------------------------------------------------------------------------------------------------

  isTradewell(user = this.user): boolean {
    return is(user, 'Dealer', 'admin');
  }
  isDealerOperator(user = this.user): boolean {
    return is(user, 'Dealer', 'operator');
  }
  isDealerTechnician(user = this.user): boolean {
    return is(user, 'Dealer', 'technician');
  }
  isVideoVerifier(user = this.user): boolean {
    return is(user, 'Dealer', 'video_verifier');
  }
  isDealerAccessible(user = this.user): boolean {
    return is(user, 'Dealer', 'admin', 'operator', 'technician');
  }
  isSalesManager(): boolean {
    return is(this.user, 'Dealer', 'sales_manager');
  }
  isAccountant(): boolean {
    return is(this.user, 'Dealer', 'accountant');
  }
  isCustomer(): boolean {
    return this.user?.accessible_type === 'Customer';
  }
  isAdmin(): boolean {
    return is(this.user, 'Supervisor', 'admin');
  }
  isTechSupport(): boolean {
    return is(this.user, 'Supervisor', 'technician');
  }
  isCustomerSupport(): boolean {
    return is(this.user, 'Supervisor', 'support');
  }
  isSupervisorAccessible(): boolean {
    return is(this.user, 'Supervisor', 'admin', 'technician', 'support');
  }
  isHarbrook(): boolean {
    return sameId(this.dealer_id, SPECIAL_DEALERS.Harbrook);
  }

  // ---- Custom role --------------------------------------------------------------------------------------------------

  userHasCustomRole(): boolean {
    return this.user?.customRole !== undefined;
  }
  /** On the site this technician works only where the phone leads them. */
  isBoundToPhone(): boolean {
    return this.isDealerTechnician() && this.userHasCustomRole();
  }
  userHasSystemCheckInRestriction(): boolean {
    return this.user?.customRole?.limit_entity === true;
  }
  /** Today and now are among the days and hours of the user's custom role. */
  roleInSchedule(): boolean {
    follow(hours);
    return this.isInHours();
  }
  isInHours(): boolean {
    const role = this.user?.customRole;
    return !role || (role[WEEKDAY_SWITCHES[new Date().getDay()]] && nowInSchedule(role.start_time, role.end_time));
  }
  /** Who has no custom role may do all that their role may. */
  customRoleAllows(key: RoleKey): boolean {
    const role = this.user?.customRole;
    return role ? role.user_auth_permissions[key] === true && this.roleInSchedule() : this.user !== undefined;
  }

  // ---- Panel and dealer ---------------------------------------------------------------------------------------------

  hasFeature(flag: keyof DealerInContext): boolean {
    return this.dealerInfo?.[flag] === true;
  }
  activePanelSupportsUpdate(): boolean {
    return supportsUpdate(this.activePanel);
  }
  activePanelSupportsPanelTests(): boolean {
    return supportsPanelTests(this.activePanel);
  }

  isIn(set: RoleSet): boolean {
    return ROLE_SETS[set](this);
  }
}

const is = (user: Partial<User> | undefined, type: User['accessible_type'], ...roles: string[]) =>
  user?.accessible_type === type && roles.includes(user.role ?? '');

const ROLE_SETS: Record<RoleSet, (session: Session) => boolean> = {
  dealerAdmin: (s) => s.isTradewell(),
  operator: (s) => s.isDealerOperator(),
  technician: (s) => s.isDealerTechnician(),
  salesManager: (s) => s.isSalesManager(),
  accountant: (s) => s.isAccountant(),
  dealerStaff: (s) => s.isDealerAccessible(),
  makerAdmin: (s) => s.isAdmin(),
  techSupport: (s) => s.isTechSupport(),
  customerSupport: (s) => s.isCustomerSupport(),
  makerStaff: (s) => s.isSupervisorAccessible(),
  parentOnChild: (s) => s.parentDealerOnChild(),
};

const holds = (session: Session, { roles, keys = [], also }: Right) =>
  (!roles || roles.some((set) => session.isIn(set))) &&
  keys.every((key) => session.customRoleAllows(key)) &&
  (!also || also(session));

for (const [name, right] of Object.entries<Right>(RIGHTS)) {
  Object.defineProperty(Session.prototype, name, {
    value(this: Session) {
      return holds(this, right);
    },
  });
}

export const UserService = service(Session) as Session & { readonly [Check in keyof typeof RIGHTS]: () => boolean };
