import type { Channel, StoreItem } from '@/common/api/store';
import { toCents, toDollars } from '@/common/lib/money';
import { sellerEdited, sellerSeen } from '../access/selling';
import { bodyOf, family } from '../access/service';
import { between, check, listOf, required, take } from '../core/records';
import { itemsOf } from '../world/store/catalogue';

const service = family();

const CHANNELS: readonly (readonly [list: string, channel: Channel, least: number])[] = [
  ['items', 'costore', 1],
  ['sales_app_items', 'pellora', 0],
];

for (const [list, channel, least] of CHANNELS) {
  const path = `/api/v1/dealers/:dealer/${list}`;
  service.get(path, (call) => call.json({ items: itemsOf(call.var.world, channel, sellerSeen(call).id) }));

  /** The maker says what there is, the dealer whether it is offered, and at which price. */
  service.put(path, async (call) => {
    const items = itemsOf(call.var.world, channel, sellerEdited(call, channel).id);
    const { items: sent } = await bodyOf<{ items: StoreItem[] }>(call);
    const changed = listOf(sent).flatMap((edited) => {
      const item = items.find(({ part_number }) => part_number === edited.part_number);
      if (!item) return [];
      const { available, price } = take({ available: item.available, price: item.price }, edited);
      if (available) check({ price }, { price: [required, between(least, 999_999.99)] });
      // What is not offered may come without its price, and keeps it.
      const isEmpty = price === '' || price === null;
      return [{ item, next: { available, price: isEmpty ? item.price : toDollars(toCents(price)) } }];
    });
    for (const { item, next } of changed) Object.assign(item, next);
    return call.json({ items });
  });
}

export default service;
