import type { Dealer, MasterIdentifier } from '@/common/api/dealers';
import type { Caller } from './caller';

/**
 * A dealer as it is answered. The secure ids open the cameras of every system in an alarm: only who may edit all systems
 * passes them on.
 */
export function toDealer(caller: Caller, dealer: Dealer) {
  if (caller.may('canEditSystems') && !caller.needsClaims) return dealer;
  return { ...dealer, master_identifiers: dealer.master_identifiers.map(withoutToken) };
}

function withoutToken(identifier: MasterIdentifier): Partial<MasterIdentifier> {
  const { authentication_token: _, ...rest } = identifier;
  return rest;
}
