import type { Dealer, MasterIdentifier } from '@/common/api/dealers';
import type { Caller } from './caller';

/**
 * A dealer's record for an answer. Its secure ids open the cameras of every system during an alarm. So only callers who
 * may edit all systems get them.
 */
export function toDealer(caller: Caller, dealer: Dealer) {
  if (caller.may('canEditSystems') && !caller.needsClaims) return dealer;
  return { ...dealer, master_identifiers: dealer.master_identifiers.map(withoutToken) };
}

function withoutToken(identifier: MasterIdentifier): Partial<MasterIdentifier> {
  const { authentication_token: _, ...rest } = identifier;
  return rest;
}
