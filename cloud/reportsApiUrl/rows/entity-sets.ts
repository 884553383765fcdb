/*
 * Makes the lists whose address names no dealer, by filtering whole tables down to what the caller
 * sees. entitySet builds one test, from a customer to the dealer who owns it, and the entries of
 * SETS apply it before they turn the records into rows.
 */
import type { Caller } from '../../access/caller';
import type { Login } from '../../world/people/people';
import type { Related } from './related';

/** The sets that name no dealer. They contain everything that the caller may see. */
const SETS: Readonly<
  Record<string, (related: Related, sees: (customerId: number) => boolean, caller: Caller) => object[]>
> = {
  dealers: ({ source, dealer }, _, caller) => source.dealers.filter(({ id }) => caller.sees(id)).map(dealer),
  customers: ({ source, customer }, sees) => source.customers.filter(({ id }) => sees(id)).map(customer),
  control_systems: ({ source, system }, sees) =>
    source.systems.filter(({ customer_id }) => sees(customer_id)).map(system),
  users({ source, user }, sees, caller) {
    // The id of a login for a customer must first be traced to a dealer; for other logins it is
    // taken as the dealer's id itself.
    const isSeen = ({ accessible_type, accessible_id }: Login) =>
      accessible_type === 'Customer' ? sees(accessible_id) : caller.sees(accessible_id);
    return source.logins.filter(isSeen).map(user);
  },
  video_devices: (related, sees, caller) =>
    ownDevices(related.source.videoDevices, related, sees, caller).map(related.device),
  third_party_video_devices: (related, sees, caller) =>
    ownDevices(related.source.vendorDevices, related, sees, caller).map(related.device),
};

/** Leaves out devices whose system was deleted. */
const ownDevices = <Row extends { control_system_id: number }>(
  devices: Iterable<Row>,
  { source }: Related,
  sees: (customerId: number) => boolean,
  caller: Caller,
) =>
  [...devices].filter(({ control_system_id }) => {
    // A device names only its system, so the customer comes from there.
    const system = source.systems.get(control_system_id);
    return system && sees(system.customer_id) && caller.opens(system.id);
  });

/** Undefined if the service has no such set. */
export function entitySet(related: Related, caller: Caller, name: string): object[] | undefined {
  if (!Object.hasOwn(SETS, name)) return undefined;
  // For customer 2002 of dealer 741, the question becomes whether the caller sees 741.
  const sees = (customerId: number) => caller.sees(related.source.customers.get(customerId)?.dealer_id);
  return SETS[name](related, sees, caller);
}
