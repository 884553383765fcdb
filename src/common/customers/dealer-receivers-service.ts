import type { Id } from '@/common/api/odata';
import { DealerReceiversAPI, type Receiver } from '@/common/api/dealers';

const of = (dealer_id: Id) => ({ route: 'dealers', dealer_id });

/** The network receivers of a dealer. */
export const DealerReceiversService = {
  /** By number. The lowest is offered for new systems. */
  async getAll(dealer_id: Id): Promise<Receiver[]> {
    const answer = await DealerReceiversAPI.index({ ...of(dealer_id), page_size: 100 });
    const receivers = answer.flatMap(({ receiver }) => receiver ?? []);
    return receivers.toSorted((one, other) => one.receiver_number - other.receiver_number);
  },
  async get(dealer_id: Id, receiver_id: Id): Promise<Receiver> {
    const found = (await DealerReceiversService.getAll(dealer_id)).find(({ id }) => id === Number(receiver_id));
    if (!found) throw 'Not found';
    return found;
  },
  async getNew(dealer_id: Id): Promise<Partial<Receiver>> {
    return (await DealerReceiversAPI.new({ ...of(dealer_id), receiver_id: 'new' })).receiver;
  },
  create: (dealer_id: Id, receiver: Partial<Receiver>) => DealerReceiversAPI.create(receiver, of(dealer_id)),
  update: (receiver: Receiver) => DealerReceiversAPI.update(receiver, { receiver_id: receiver.id }),
  destroy: (receiver_id: Id) => DealerReceiversAPI.destroy({ receiver_id }),
};
