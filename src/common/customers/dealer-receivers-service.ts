import type { Id } from '@/common/api/odata';
import { DealerReceiversAPI, type Receiver } from '@/common/api/dealers';
import { UserService } from '@/common/session/user-service';

const ofDealer = () => ({ route: 'dealers', dealer_id: UserService.dealer_id });

/** The network receivers of the dealer in context. */
export const DealerReceiversService = {
  /** By number. The lowest is offered for new systems. */
  async getAll(): Promise<Receiver[]> {
    const answer = await DealerReceiversAPI.index({ ...ofDealer(), page_size: 100 });
    const receivers = answer.flatMap(({ receiver }) => receiver ?? []);
    return receivers.toSorted((one, other) => one.receiver_number - other.receiver_number);
  },
  async get(receiver_id: Id): Promise<Receiver> {
    const found = (await DealerReceiversService.getAll()).find(({ id }) => id === Number(receiver_id));
    if (!found) throw 'Not found';
    return found;
  },
  async getNew(): Promise<Partial<Receiver>> {
    return (await DealerReceiversAPI.new({ ...ofDealer(), receiver_id: 'new' })).receiver;
  },
  create: (receiver: Partial<Receiver>) => DealerReceiversAPI.create(receiver, ofDealer()),
  update: (receiver: Receiver) => DealerReceiversAPI.update(receiver, { receiver_id: receiver.id }),
  destroy: (receiver_id: Id) => DealerReceiversAPI.destroy({ receiver_id }),
};
