import { customers } from '../world/people/customers';
import { dealers } from '../world/dealers/dealers';
import type { Login } from '../world/people/people';
import { allows, claims, roles } from '../world/dealers/roles';
import { systems } from '../world/systems/systems';
import { notFound, refuse } from '../core/errors';
import { type Condition, type Right, RIGHTS } from './rights';
import type { World } from '../core/world';

/** The login of those who come with a secure id of the dealer instead of their own. */
export const SECURE_ID = 0;

/** Who calls, and what is theirs. What is not theirs is answered like what does not exist. */
export class Caller {
  readonly #world: World;
  readonly #login: Login | undefined;

  /** Without a login it is somebody who has no session: all that is asked about them is refused. */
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

  /** Whether role, custom role and the dealer's features allow it now. Without a dealer the own one counts. */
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
    // Who sees the bills of a parent sees those of its children.
    const pays = dealer?.parent_id === accessible_id && all.get(accessible_id)?.allow_billing;
    return flags.some((flag) => dealer?.[flag] || (flag === 'allow_billing' && pays));
  }

  /** Refuses who may not: `caller.must('canEditCustomers').customer(id)`. */
  must(right: Right, dealerId?: unknown): this {
    if (!this.may(right, dealerId)) throw refuse(403, 'You are not allowed to do this.');
    return this;
  }

  /** Refuses who may do none of it. */
  mustAny(...rights: readonly Right[]): this {
    if (!rights.some((right) => this.may(right))) throw refuse(403, 'You are not allowed to do this.');
    return this;
  }

  /** What changes many panels at once is closed to a parent's people at a child. */
  mustWorkFor(dealerId: number): void {
    const { accessible_type, accessible_id } = this.login;
    if (accessible_type === 'Dealer' && accessible_id !== dealerId)
      throw refuse(403, 'You are not allowed to do this for the systems of another dealer.');
  }

  /** Some technicians open only the systems that they have claimed. */
  get needsClaims(): boolean {
    return this.#world.of(roles).get(this.login.user_auth_id)?.limit_entity === true;
  }

  /** The maker's staff see every dealer, a dealer's people their own and its children. */
  sees(dealerId: unknown): boolean {
    const { id, accessible_type, accessible_id } = this.login;
    if (accessible_type === 'Supervisor') return true;
    if (accessible_type !== 'Dealer' || id === SECURE_ID) return false;
    return Number(dealerId) === accessible_id || this.#world.of(dealers).get(dealerId)?.parent_id === accessible_id;
  }

  /** The own login, and those of everybody within sight. */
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

  /** Whether what belongs to a system is open to who must claim it first. A claim that has ended opens nothing. */
  opens(systemId: number): boolean {
    if (!this.needsClaims) return true;
    const claim = this.#world.of(claims).get(systemId);
    return claim?.user_id === this.login.id && claim.until > this.#world.clock.now();
  }

  /** A control system, for who may look at systems; its panel has the same id. */
  system(id: unknown) {
    const system = this.claimableSystem(id);
    this.must('canViewSystems');
    if (!this.opens(system.id)) throw refuse(403, 'You have not claimed this system.');
    return system;
  }

  /** A control system that is asked for as one of that dealer's. */
  systemOfDealer(id: unknown, dealerId: unknown) {
    const system = this.system(id);
    if (this.customer(system.customer_id).dealer_id !== Number(dealerId)) throw notFound();
    return system;
  }

  /** A control system, claimed or not. */
  claimableSystem(id: unknown) {
    const system = this.#world.of(systems).get(id);
    if (!system) throw notFound();
    this.customer(system.customer_id);
    return system;
  }

  /** A system whose video is wanted: all that verifiers open, whether they sign in or come with a secure id. */
  watchedSystem(id: unknown) {
    const { accessible_type, accessible_id, role } = this.login;
    const system = this.#world.of(systems).get(id);
    const dealer = this.#world.of(customers).get(system?.customer_id)?.dealer_id;
    const isVerifier = accessible_type === 'Dealer' && role === 'video_verifier';
    return system && isVerifier && (dealer === accessible_id || this.sees(dealer)) ? system : this.system(id);
  }
}
