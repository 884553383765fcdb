/*
 * Lists, creates and changes the network receivers of a dealer. `get` reads the list and searches
 * it, and so does the search for a receiver that an earlier save left behind, so both depend on
 * `getAll`. `createOnce` is given that search and an update, with which a repeated save can end in
 * the existing receiver instead of a second one.
 */
import { createOnce, mayBeTried } from '@/common/api/create-once';
import type { Id } from '@/common/api/odata';
import { DealerReceiversAPI, type Receiver } from '@/common/api/dealers';
import { sameId } from '@/common/lib/model';

type Named = Pick<Receiver, 'name' | 'ip_address'>;
/**
 * `create` and `mayBeTried` must build the same key, so both take it from here. The receiver
 * number is not part of it: a save under another number still counts as the same receiver.
 */
const likeOf = (dealer_id: Id, { name, ip_address }: Partial<Named>) => [
  'receiver',
  String(dealer_id),
  name,
  ip_address,
];

const of = (dealer_id: Id) => ({ route: 'dealers', dealer_id });

/** The network receivers of a dealer. */
export const DealerReceiversService = {
  /** Sorted by number, as the lowest is suggested for new systems. */
  async getAll(dealer_id: Id): Promise<Receiver[]> {
    const answer = await DealerReceiversAPI.index({ ...of(dealer_id), page_size: 100 });
    const receivers = answer.flatMap(({ receiver }) => receiver ?? []);
    return receivers.toSorted((one, other) => one.receiver_number - other.receiver_number);
  },
  async get(dealer_id: Id, receiver_id: Id): Promise<Receiver> {
    // The id may come as text, so "104002" is turned into 104002 before the strict comparison.
    // Text that is no number becomes NaN, which equals no id.
    const found = (await DealerReceiversService.getAll(dealer_id)).find(({ id }) => id === Number(receiver_id));
    if (!found) throw 'Not found';
    return found;
  },
  async getNew(dealer_id: Id): Promise<Partial<Receiver>> {
    return (await DealerReceiversAPI.new({ ...of(dealer_id), receiver_id: 'new' })).receiver;
  },
  create: (dealer_id: Id, receiver: Partial<Receiver>) =>
    createOnce(receiver, receiver, {
      like: likeOf(dealer_id, receiver),
      create: () => DealerReceiversAPI.create(receiver, of(dealer_id)),
      find: async ({ receiver_number, name, ip_address }) =>
        (await DealerReceiversService.getAll(dealer_id)).find(
          (one) => sameId(one.receiver_number, receiver_number) && one.name === name && one.ip_address === ip_address,
        ),
      // The id of the receiver that was found goes over the typed fields, because `update` takes
      // its route from it.
      update: ({ id }) => DealerReceiversService.update({ ...receiver, id } as Receiver),
    }),
  /**
   * Whether an earlier save, whose answer got lost, may have created this receiver. Its number can then be used again.
   */
  mayBeTried: (receiver: Receiver) => mayBeTried(...likeOf(receiver.dealer_id, receiver)),
  update: (receiver: Receiver) => DealerReceiversAPI.update(receiver, { receiver_id: receiver.id }),
  destroy: (receiver_id: Id) => DealerReceiversAPI.destroy({ receiver_id }),
};
