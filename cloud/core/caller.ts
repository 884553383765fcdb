import { customers } from '../world/customers';
import { dealers } from '../world/dealers';
import type { Login } from '../world/people';
import { allows, roles } from '../world/roles';
import { systems } from '../world/systems';
import { notFound, refuse } from './errors';
import { type Condition, type Right, RIGHTS } from './rights';
import type { World } from './world';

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

  /** Whether role, custom role and the dealer's features allow it now. Without a dealer the own one counts. */
  may(right: Right, dealerId: unknown = this.login.accessible_id): boolean {
    const { accessible_type, accessible_id, role, user_auth_id } = this.login;
    if (accessible_type === 'Customer') return false;
    const { who, keys, flags }: Condition = RIGHTS[right];
    if (who && !who.includes(`${accessible_type} ${role}`)) return false;
    const custom = this.#world.of(roles).get(user_auth_id);
    if (custom && keys && !allows(custom, keys, this.#world.clock.now())) return false;
    if (!flags) return true;
    const dealer = this.#world.of(dealers).get(dealerId);
    // Who sees the bills of a parent sees those of its children.
    const parent = dealer?.parent_id === accessible_id ? this.#world.of(dealers).get(accessible_id) : undefined;
    return flags.some((flag) => dealer?.[flag] || (flag === 'allow_billing' && parent?.allow_billing));
  }

  /** Refuses who may not: `caller.must('canEditCustomers').customer(id)`. */
  must(right: Right, dealerId?: unknown): this {
    if (!this.may(right, dealerId)) throw refuse(403, 'You are not allowed to do this.');
    return this;
  }

  /** The maker's staff see every dealer, a dealer's people their own and its children. */
  sees(dealerId: unknown): boolean {
    const { accessible_type, accessible_id } = this.login;
    if (accessible_type === 'Supervisor') return true;
    if (accessible_type !== 'Dealer') return false;
    return Number(dealerId) === accessible_id || this.#world.of(dealers).get(dealerId)?.parent_id === accessible_id;
  }

  dealer(id: unknown) {
    const dealer = this.#world.of(dealers).get(id);
    if (!dealer || !this.sees(dealer.id)) throw notFound();
    return dealer;
  }

  customer(id: unknown) {
    const customer = this.#world.of(customers).get(id);
    if (!customer || !this.sees(customer.dealer_id)) throw notFound();
    return customer;
  }

  /** A control system; its panel has the same id. */
  system(id: unknown) {
    const system = this.#world.of(systems).get(id);
    if (!system) throw notFound();
    this.customer(system.customer_id);
    return system;
  }
}
