import type { Channel } from '@/common/api/store';
import type { Dealer } from '@/common/api/dealers';
import { refuse } from '../core/errors';
import type { Right } from './rights';
import type { Call } from './service';

const EDITS: Readonly<Record<Channel, Right>> = { costore: 'canEditDealerStore', pellora: 'canEditSalesApp' };

/** The dealer in the address. Refuses callers who may view neither its orders nor its integrations. */
export function viewedSeller(call: Call): Dealer {
  const { caller } = call.var;
  const dealer = caller.dealer(call.req.param('dealer'));
  if (!caller.may('canViewOrderDetails', dealer.id)) caller.must('canViewIntegrations');
  return dealer;
}

/** The dealer in the address. Refuses callers who may change none of these sales channels. */
export function editedSeller(call: Call, ...channels: readonly Channel[]): Dealer {
  const { caller } = call.var;
  const dealer = caller.dealer(call.req.param('dealer'));
  if (!channels.some((channel) => caller.may(EDITS[channel], dealer.id)))
    throw refuse(403, 'You are not allowed to do this.');
  return dealer;
}
