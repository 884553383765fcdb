import type { Dealer } from '@/common/api/dealers';
import type { User } from '@/common/api/people';
import { transport } from '@/common/api/http';
import type { RoleKey } from '@/common/api/role-keys';
import { SPECIAL_DEALERS } from '@/common/config/features';
import type { Customer } from '@/common/customers/customer';
import type { DealerService } from '@/common/customers/dealer-service';
import { tabStore } from '@/common/device/tab-store';
import { lastRun } from '@/common/lib/last-run';
import { sameId } from '@/common/lib/model';
import { newestPicture } from '@/common/lib/newest-picture';
import { nowInSchedule } from '@/common/lib/schedule-times';
import { clearServices, forgetUser, keepForReload, service, takeLeave } from '@/common/lib/service';
import { type Ref, ref, toRaw } from 'vue';
import { type CustomRole, WEEKDAY_SWITCHES } from './custom-role';
import { endElsewhere, nameSession, whenEndedElsewhere } from './open-tabs';
import { type PanelFacts, programmingOf, supportsPanelTests, supportsUpdate } from './panel-support';
import { type Right, RIGHTS, type RoleSet } from './rights';

/** The signed-in user, with pictures and custom role, which are read after the sign-in. */
export interface SignedInUser extends User {
  SizedImageURLs?: Record<string, string> | null;
  customRole?: CustomRole;
}

export type DealerRecord = Partial<Dealer>;
export type DealerInContext = DealerService;
interface SystemInContext {
  readonly id?: number | null;
  /** "new" for a system that was not saved yet. */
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

/** Loads the service only now, to keep the first screen small. */
async function tellAnalytics(userId: number): Promise<void> {
  const { GoogleAnalyticsService } = await import('./google-analytics-service');
  GoogleAnalyticsService.setUserId(userId);
}

/** Changes when the hours of a custom role begin or end, so that everything that depends on them is drawn again. */
const hours = ref(true);
const follow = (turn: Ref<boolean>) => turn.value;

/** The id of the last user, also after the end of the session. An e-mail address could have been changed since. */
let lastUser: number | undefined;
export const lastUserId = (): number | undefined => lastUser;
/** To be called after a reload of the page, so that another user still gets nothing of this one's unsaved work. */
export const setLastUserId = (id?: number): void => {
  lastUser = id;
};

/** If several dealers are being read, only the one that was asked for last becomes the current dealer. */
const beginDealer = lastRun();

/** The session of the front end: the signed-in user, the current dealer, customer and system, and the user's rights. */
class Session {
  email?: string;
  user?: SignedInUser;

  // The current dealer, customer and system. Read-only for everybody else, see the end of this file.
  dealerInfo?: DealerInContext;
  customerInfo?: Customer;
  controlSystem?: SystemInContext;
  logoUrl?: string | null;
  /** Whether the current panel can be reached now. */
  panelConnected?: boolean;
  canProgramFast = false;
  canProgramFull = false;

  /** For the maker's staff: the name of the dealer as whom they work. */
  selectedDealer?: string;
  displayDealerOptions = false;
  /** For users of a parent dealer: this dealer and its children. */
  parentDealerInfo: { parent: Partial<DealerRecord>; dealers: DealerRecord[] } = { parent: {}, dealers: [] };

  /** The kind of record that the phone's menu is about. */
  currentState?: 'dealer' | 'customer' | 'controlsystem' | 'programming';
  conceptsWithDisplay?: readonly unknown[];
  new_control_system?: boolean;
  /** The running operations during which a panel's firmware must not be updated. */
  running = new Set<unknown>();

  get auth_token(): string | undefined {
    return transport.auth_token;
  }
  set auth_token(token: string | undefined) {
    transport.auth_token = token;
  }

  get isBusy(): boolean {
    return this.running.size > 0;
  }
  /** Sets `isBusy` until the work has ended or failed. */
  async whileBusy<T>(work: Promise<T>): Promise<T> {
    const { running } = this; // signing out replaces it
    running.add(work);
    try {
      return await work;
    } finally {
      running.delete(work);
    }
  }

  /** Known even if the dealer's record could not be read. */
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

  /** To be called at the start of the application. */
  start(): void {
    transport.refused = async () => (await import('./session-end')).isSessionOver();
    whenEndedElsewhere(async () => (await import('./session-end')).leadToSignIn());
    setInterval(() => {
      hours.value = this.isInHours();
    }, 1000);
  }

  login(email: string, auth_token: string): void {
    if (auth_token !== this.auth_token) nameSession(); // a changed e-mail address is no new session
    this.email = email;
    this.auth_token = auth_token;
    tabStore.set('email', email);
    tabStore.set('auth_token', auth_token);
  }

  /** For work that has to wait: the function returned tells whether this session is still the current one. */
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
  /** The user signs out. Unlike `logout`, this also drops the unsaved text that is kept for the next sign-in. */
  signOut(): void {
    takeLeave();
    endElsewhere();
    this.logout();
    forgetUser();
  }

  initialize(): void {
    this.email = undefined;
    this.auth_token = undefined;
    this.user = undefined;
    beginDealer();
    this.dealerInfo = undefined;
    this.customerInfo = undefined;
    this.controlSystem = undefined;
    this.logoUrl = undefined;
    this.panelConnected = undefined;
    this.canProgramFast = false;
    this.canProgramFull = false;
    this.selectedDealer = undefined;
    this.displayDealerOptions = false;
    this.parentDealerInfo = { parent: {}, dealers: [] };
    this.running = new Set();
  }

  isAuthenticated(): boolean {
    return Boolean(this.email && this.auth_token) || this.loadAuthFromCache();
  }

  /** Continues the session after a reload of the page. */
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
    keepForReload();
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

  /** For the sign-in. The previous dealer stays the current one until this one was read. */
  async setDealerInfo(wanted?: DealerInContext): Promise<DealerInContext> {
    if (!wanted) throw 'No dealer info';
    const isLate = beginDealer();
    const dealer = await this.readDealer(wanted);
    if (!isLate()) this.enterDealer(dealer);
    return dealer;
  }

  /**
   * Does not read the current dealer, whose record `useCurrentRights` keeps up to date. If the answer is about the current
   * dealer after all, that record is updated, so there is only ever one record of it.
   */
  async readDealer(wanted: DealerInContext): Promise<DealerInContext> {
    const isThere = (id: unknown) => this.dealerInfo?.id && sameId(this.dealerInfo.id, id);
    if (isThere(wanted.initKeys?.dealer_id)) return this.dealerInfo!;
    const { dealer } = await wanted.get();
    if (isThere(dealer.id)) return Object.assign(this.dealerInfo!, wanted);
    return wanted;
  }

  enterDealer(dealer: DealerInContext): void {
    beginDealer();
    if (toRaw(this.dealerInfo) === toRaw(dealer)) return;
    this.dealerInfo = dealer;
    this.logoUrl = dealer.website_logo && newestPicture(dealer.website_logo);
  }
  setCustomerInfo(customerInfo?: Customer): void {
    this.customerInfo = customerInfo;
  }
  setControlSystem(controlSystem?: SystemInContext): void {
    this.controlSystem = controlSystem;
  }

  /** This session with another user record, dealer or system, to ask what the user may do there. */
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
  /** A technician with a custom role opens only those screens of the site to which the phone app leads. */
  isBoundToPhone(): boolean {
    return this.isDealerTechnician() && this.userHasCustomRole();
  }
  userHasSystemCheckInRestriction(): boolean {
    return this.user?.customRole?.limit_entity === true;
  }
  /** Whether the user's custom role can be used now, by its days and hours. */
  roleInSchedule(): boolean {
    follow(hours);
    return this.isInHours();
  }
  isInHours(): boolean {
    const role = this.user?.customRole;
    if (!role) return true;
    const isItsDay = role[WEEKDAY_SWITCHES[new Date().getDay()]];
    return isItsDay && (role.all_day || nowInSchedule(role.start_time, role.end_time));
  }
  /** Without a custom role every key counts as allowed. */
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

/** What the open screen is about. Only the router changes it, when a new screen opens: by the functions under "Context". */
type Context = 'dealerInfo' | 'customerInfo' | 'controlSystem';
type Rights = { readonly [Check in keyof typeof RIGHTS]: () => boolean };

export const UserService = service(Session) as Omit<Session, Context> & Readonly<Pick<Session, Context>> & Rights;
