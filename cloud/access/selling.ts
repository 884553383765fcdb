import type { Channel } from '@/common/api/store';
import type { Dealer } from '@/common/api/dealers';
import { refuse } from '../core/errors';
import type { Right } from './rights';
import type { Call } from './service';

const EDITS: Readonly<Record<Channel, Right>> = { costore: 'canEditDealerStore', pellora: 'canEditSalesApp' };

/** The dealer of the address, for who may look at what it sells, or link it to other software. */
export function sellerSeen(call: Call): Dealer {
  const { caller } = call.var;
  const dealer = caller.dealer(call.req.param('dealer'));
  if (!caller.may('canViewOrderDetails', dealer.id)) caller.must('canViewIntegrations');
  return dealer;
}

/** The dealer of the address, for who may change that channel, or one of them. */
export function sellerEdited(call: Call, ...channels: readonly Channel[]): Dealer {
  const { caller } = call.var;
  const dealer = caller.dealer(call.req.param('dealer'));
  if (!channels.some((channel) => caller.may(EDITS[channel], dealer.id)))
    throw refuse(403, 'You are not allowed to do this.');
  return dealer;
}
