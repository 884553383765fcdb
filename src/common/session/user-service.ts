import type { Customer } from '@/common/api/customers';
import type { Dealer } from '@/common/api/dealers';
import type { User } from '@/common/api/people';
import { wire } from '@/common/api/http';
import type { RoleKey } from '@/common/api/role-keys';
import { SPECIAL_DEALERS } from '@/common/config/features';
import type { DealerService } from '@/common/customers/dealer-service';
import { tabStore } from '@/common/device/tab-store';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { nowInSchedule } from '@/common/lib/schedule-times';
import { clearServices, service } from '@/common/lib/service';
import { stateChange } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { type Ref, ref, toRaw } from 'vue';
import { type CustomRole, WEEKDAY_SWITCHES } from './custom-role';
import { type PanelEntry, programmingOf, supportsPanelTests, supportsUpdate } from './panel-gates';
import { type Right, RIGHTS, type RoleSet } from './rights';

/** The signed-in user, with what was learnt about them since. */
export interface SignedInUser extends User {
  SizedImageURLs?: Record<string, string> | null;
  customRole?: CustomRole;
}

export type DealerRecord = Partial<Dealer>;
export type DealerInContext = DealerService;
/** The model, or the record alone. */
type CustomerInContext = Readonly<Partial<Customer>>;
interface SystemInContext {
  readonly id?: number | null;
  readonly name?: string | null;
  readonly panels: readonly PanelEntry[];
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

/** What menus show of a dealer. */
let shown: { change: StateChange; dealer: DealerInContext; isThere: Promise<unknown> } | undefined;

/** Settles when that is there, the links to other software too. */
export const menusFilled = (): Promise<unknown> | undefined => shown?.isThere;

/** A page that finds its dealer twice, as the user's and as the customer's, asks once. */
async function fillMenus(dealer: DealerInContext, id: number): Promise<void> {
  if (stateChange && shown?.change === stateChange && sameId(shown.dealer.id, id)) {
    const from = shown;
    await from.isThere;
    const { numberOfCustomers, numberOfOpenReferrals } = from.dealer;
    const { integrations, integrationsEnabled, sedonaIntegrationEnabled } = from.dealer;
    const all = {
      numberOfCustomers,
      numberOfOpenReferrals,
      integrations,
      integrationsEnabled,
      sedonaIntegrationEnabled,
    };
    Object.assign(dealer, all);
    return;
  }
  const parts = [dealer.getCustomerCount(), dealer.getReferralsCount(), dealer.getDealerIntegrations(id)];
  for (const part of parts) part.catch(log.debug);
  const isThere = Promise.allSettled(parts);
  shown = stateChange && { change: stateChange, dealer, isThere };
}

/** The one session of a front end: who is signed in, what they work on and what they may do. */
class Session {
  email?: string;
  user?: SignedInUser;

  dealerInfo?: DealerInContext;
  dealer_id: number | null = null;
  logoUrl?: string | null;
  customer_id?: Id;
  customerInfo?: CustomerInContext;
  control_system_id?: Id;
  controlSystem?: SystemInContext;
  panel_id?: Id;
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

  get activePanel(): PanelEntry | undefined {
    return this.controlSystem?.panels[this.controlSystem.panel_index ?? 0];
  }

  // ---- Session ------------------------------------------------------------------------------------------------------

  /** Starts what the session needs while the application runs. */
  start(): void {
    wire.refused = async () => (await import('./session-end')).isSessionOver();
    setInterval(() => {
      hours.value = this.isInHours();
    }, 1000);
  }

  login(email: string, auth_token: string): void {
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

  initialize(): void {
    this.email = undefined;
    this.auth_token = undefined;
    this.user = undefined;
    this.dealerInfo = undefined;
    this.dealer_id = null;
    this.logoUrl = undefined;
    this.customer_id = undefined;
    this.customerInfo = undefined;
    this.control_system_id = undefined;
    this.controlSystem = undefined;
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
    this.user = user;
    this.email = user.email;
    if (user.id) void tellAnalytics(user.id);
    this.setDisplayDealerOptions();
    return true;
  }

  async prepForDealerUser(dealerInfo: DealerInContext, user: SignedInUser, role?: CustomRole | null): Promise<void> {
    if (!dealerInfo?.initKeys || !isValid(user) || user.accessible_type.toLowerCase() !== 'dealer') throw 'bad request';
    const isStillIn = this.holdSession();
    await this.setDealerInfo(dealerInfo);
    if (!isStillIn()) throw 'STALE_STATE_CALL';
    this.setUser(user);
    if (!this.isDealerAccessible()) return;
    if (role) (this.user as SignedInUser).customRole = role;
    const reachable = (await dealerInfo.getDealersForUser()).map(({ dealer }) => dealer);
    if (!isStillIn()) throw 'STALE_STATE_CALL';
    const dealers = reachable.filter(({ parent_id }) => sameId(parent_id, user.accessible_id));
    const parent = dealers.length ? reachable.find(({ id }) => sameId(id, user.accessible_id)) : undefined;
    this.parentDealerInfo = { parent: parent ?? {}, dealers };
  }

  // ---- Context ------------------------------------------------------------------------------------------------------

  /** Makes it the dealer in context. One that is there already is not loaded again. */
  async setDealerInfo(dealerInfo?: DealerInContext): Promise<DealerInContext | DealerRecord> {
    if (!dealerInfo) throw 'No dealer info';
    const current = this.dealerInfo;
    if (current && sameId(current.id, dealerInfo.initKeys?.dealer_id) && sameId(this.dealer_id, current.id))
      return current;
    this.dealerInfo = dealerInfo;
    const isNewest = () => toRaw(this.dealerInfo) === toRaw(dealerInfo);
    try {
      const { dealer } = await dealerInfo.get();
      if (!isNewest()) return dealer;
      if (dealer.id) void fillMenus(dealerInfo, dealer.id);
      this.dealer_id = dealer.id ?? null;
      this.logoUrl = dealer.website_logo;
      return dealer;
    } catch (failure) {
      if (isNewest()) {
        this.dealerInfo = undefined;
        this.dealer_id = null;
      }
      throw failure;
    }
  }

  /** Reads a dealer that is not in context yet. */
  async readDealer(wanted: DealerInContext): Promise<DealerInContext> {
    const { dealerInfo } = this;
    if (dealerInfo?.id && sameId(dealerInfo.id, wanted.initKeys.dealer_id)) return dealerInfo;
    await wanted.get();
    return wanted;
  }
  /** For the router, as the screen of that dealer takes its place. */
  enterDealer(dealer: DealerInContext): void {
    if (toRaw(this.dealerInfo) === toRaw(dealer)) return;
    Object.assign(this, { dealerInfo: dealer, dealer_id: dealer.id ?? null, logoUrl: dealer.website_logo });
    if (dealer.id) void fillMenus(dealer, dealer.id);
  }
  /** The same user at another dealer: what may they do there? */
  at(dealer: DealerInContext): typeof UserService {
    return Object.assign(Object.create(Session.prototype), toRaw(this), { dealerInfo: dealer, dealer_id: dealer.id });
  }

  setCustomerInfo(customerInfo?: CustomerInContext): void {
    this.customerInfo = customerInfo;
  }

  setControlSystem(controlSystem?: SystemInContext): void {
    this.controlSystem = controlSystem;
  }

  setProgramming(panel?: PanelEntry): void {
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
