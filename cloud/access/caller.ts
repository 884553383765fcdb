import { customers } from '../world/people/customers';
import { dealers } from '../world/dealers/dealers';
import type { Login } from '../world/people/people';
import { allows, claims, roles } from '../world/dealers/roles';
import { systems } from '../world/systems/systems';
import { notFound, refuse } from '../core/errors';
import { type Condition, type Right, RIGHTS } from './rights';
import type { World } from '../core/world';

/** The id of the login of callers who use a dealer's secure id instead of a login of their own. */
export const SECURE_ID = 0;

/**
 * The caller, with checks of their rights and access to their records. Records of others are answered as if they did
 * not exist.
 */
export class Caller {
  readonly #world: World;
  readonly #login: Login | undefined;

  /** Without a login, the caller has no session. Every check then refuses the call with 401. */
  constructor(world: World, login?: Login) {
    this.#world = world;
    this.#login = login;
  }

  get login(): Login {
    if (!this.#login) throw refuse(401, 'You need to sign in before continuing.');
    return this.#login;
  }

  /** The maker's own people. */
  get isStaff(): boolean {
    return this.login.accessible_type === 'Supervisor';
  }

  get isMakerAdmin(): boolean {
    return this.isStaff && this.login.role === 'admin';
  }

  /** Whether role, custom role and the dealer's features allow it now. By default for the caller's own dealer. */
  may(right: Right, dealerId: unknown = this.login.accessible_id): boolean {
    const { id, email, accessible_type, accessible_id, role, user_auth_id } = this.login;
    if (accessible_type === 'Customer' || id === SECURE_ID) return false;
    const { who, butNot, people, dealers: only, keys, flags, parent }: Condition = RIGHTS[right];
    const kind = `${accessible_type} ${role}`;
    if ((who && !who.includes(kind)) || kind === butNot) return false;
    if ((people && !people.includes(email)) || (only && !only.includes(Number(dealerId)))) return false;
    const custom = this.#world.of(roles).get(user_auth_id);
    if (custom && !allows(custom, keys ?? [], this.#world.clock.now())) return false;

    const all = this.#world.of(dealers);
    const isItself = Number(dealerId) === accessible_id;
    const isParent = parent && accessible_type === 'Dealer' && all.find(({ parent_id }) => parent_id === accessible_id);
    if (isParent && isItself !== (parent === 'itself')) return false;
    if (!flags) return true;
    const dealer = all.get(dealerId);
    // With billing at the parent, the children's bills can be seen, too.
    const pays = dealer?.parent_id === accessible_id && all.get(accessible_id)?.allow_billing;
    return flags.some((flag) => dealer?.[flag] || (flag === 'allow_billing' && pays));
  }

  /** Refuses the call without that right: `caller.must('canEditCustomers').customer(id)`. */
  must(right: Right, dealerId?: unknown): this {
    if (!this.may(right, dealerId)) throw refuse(403, 'You are not allowed to do this.');
    return this;
  }

  /** Refuses the call without at least one of these rights. */
  mustAny(...rights: readonly Right[]): this {
    if (!rights.some((right) => this.may(right))) throw refuse(403, 'You are not allowed to do this.');
    return this;
  }

  /** For changes of many panels at once: the people of a parent dealer may not make them for a child. */
  mustWorkFor(dealerId: number): void {
    const { accessible_type, accessible_id } = this.login;
    if (accessible_type === 'Dealer' && accessible_id !== dealerId)
      throw refuse(403, 'You are not allowed to do this for the systems of another dealer.');
  }

  /** Whether the caller must claim a system before opening it, as some technicians must. */
  get needsClaims(): boolean {
    return this.#world.of(roles).get(this.login.user_auth_id)?.limit_entity === true;
  }

  /**
   * Whether the caller may see this dealer. The maker's staff see all dealers, a dealer's people their own and its
   * children.
   */
  sees(dealerId: unknown): boolean {
    const { id, accessible_type, accessible_id } = this.login;
    if (accessible_type === 'Supervisor') return true;
    if (accessible_type !== 'Dealer' || id === SECURE_ID) return false;
    return Number(dealerId) === accessible_id || this.#world.of(dealers).get(dealerId)?.parent_id === accessible_id;
  }

  /** Whether the caller may see this login: their own, or one at a dealer or customer whom they may see. */
  seesLogin({ id, accessible_type, accessible_id }: Login): boolean {
    if (id === this.login.id) return true;
    if (accessible_type === 'Supervisor') return this.isStaff;
    return accessible_type === 'Dealer' ? this.sees(accessible_id) : this.ownsCustomer(accessible_id);
  }

  dealer(id: unknown) {
    const dealer = this.#world.of(dealers).get(id);
    if (!dealer || !this.sees(dealer.id)) throw notFound();
    return dealer;
  }

  ownsCustomer(id: unknown): boolean {
    const customer = this.#world.of(customers).get(id);
    return customer !== undefined && this.sees(customer.dealer_id);
  }

  customer(id: unknown) {
    if (!this.ownsCustomer(id)) throw notFound();
    return this.#world.of(customers).get(id)!;
  }

  /** Whether the caller has claimed the system, or need not. A claim that has ended does not count. */
  opens(systemId: number): boolean {
    if (!this.needsClaims) return true;
    const claim = this.#world.of(claims).get(systemId);
    return claim?.user_id === this.login.id && claim.until > this.#world.clock.now();
  }

  /** A control system. Refuses callers who may not view systems, or have not claimed it. Its panel has the same id. */
  system(id: unknown) {
    const system = this.claimableSystem(id);
    this.must('canViewSystems');
    if (!this.opens(system.id)) throw refuse(403, 'You have not claimed this system.');
    return system;
  }

  /** Like `system`, but only if it belongs to that dealer. */
  systemOfDealer(id: unknown, dealerId: unknown) {
    const system = this.system(id);
    if (this.customer(system.customer_id).dealer_id !== Number(dealerId)) throw notFound();
    return system;
  }

  /** Like `system`, without asking for the right to view systems or for a claim. */
  claimableSystem(id: unknown) {
    const system = this.#world.of(systems).get(id);
    if (!system) throw notFound();
    this.customer(system.customer_id);
    return system;
  }

  /** Like `system`, for video. Also open to video verifiers, who sign in or use a secure id. */
  watchedSystem(id: unknown) {
    const { accessible_type, accessible_id, role } = this.login;
    const system = this.#world.of(systems).get(id);
    const dealer = this.#world.of(customers).get(system?.customer_id)?.dealer_id;
    const isVerifier = accessible_type === 'Dealer' && role === 'video_verifier';
    return system && isVerifier && (dealer === accessible_id || this.sees(dealer)) ? system : this.system(id);
  }
}
