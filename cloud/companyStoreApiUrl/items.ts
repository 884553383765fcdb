import type { Channel, StoreItem } from '@/common/api/store';
import { toCents, toDollars } from '@/common/lib/money';
import { editedSeller, viewedSeller } from '../access/selling';
import { bodyOf, routeGroup } from '../access/service';
import { between, check, listOf, required, applyFields } from '../core/records';
import { itemsOf } from '../world/store/catalogue';

const service = routeGroup();

const CHANNELS: readonly (readonly [list: string, channel: Channel, least: number])[] = [
  ['items', 'costore', 1],
  ['sales_app_items', 'pellora', 0],
];

for (const [list, channel, least] of CHANNELS) {
  const path = `/api/v1/dealers/:dealer/${list}`;
  service.get(path, (call) => call.json({ items: itemsOf(call.var.world, channel, viewedSeller(call).id) }));

  /** The maker decides which items exist, the dealer which of them are offered and at which price. */
  service.put(path, async (call) => {
    const items = itemsOf(call.var.world, channel, editedSeller(call, channel).id);
    const { items: sent } = await bodyOf<{ items: StoreItem[] }>(call);
    const changed = listOf(sent).flatMap((edited) => {
      const item = items.find(({ part_number }) => part_number === edited.part_number);
      if (!item) return [];
      const { available, price } = applyFields({ available: item.available, price: item.price }, edited);
      if (available) check({ price }, { price: [required, between(least, 999_999.99)] });
      // An item that isn't offered may be sent without a price, and keeps the old one.
      const isEmpty = price === '' || price === null;
      return [{ item, next: { available, price: isEmpty ? item.price : toDollars(toCents(price)) } }];
    });
    for (const { item, next } of changed) Object.assign(item, next);
    return call.json({ items });
  });
}

export default service;
