import type { CustomItemRecord, StoreItem } from '@/common/api/store';
import type { IntegrationPart } from '@/common/api/vendors';
import { IntegrationService } from '@/common/integrations/integration-service';

interface SoldItem {
  readonly part_number: string;
  readonly category: string;
  readonly available: boolean;
  readonly name?: string;
  readonly description?: string;
}

/** An item of the dealer, with the code of its part in Sedona. */
export interface MappedItem extends SoldItem {
  /** The code that the screen shows. */
  integrationPart: string;
  /** The record in the cloud. */
  readonly stored?: IntegrationPart;
}

const PACKAGES = 'Packages';

/**
 * Everything that can be sold alone: the store's single items, the dealer's own items that are billed once, and the
 * parts that exist only within packages, each of them once.
 */
export function soldItems(items: readonly StoreItem[], own: readonly CustomItemRecord[]): SoldItem[] {
  const known = new Set(items.map(({ part_number }) => part_number));
  const isNew = ({ part_number }: { part_number: string }) => !known.has(part_number) && known.add(part_number);
  return [
    ...items.filter(({ category }) => category !== PACKAGES),
    ...own
      .filter(({ application, billing_type }) => application === 'sales_app' && billing_type === 'once')
      .map(({ title, available }) => ({
        part_number: title ?? '',
        category: 'Custom Parts',
        available: available === true,
      })),
    ...items
      .filter(({ category, available }) => category === PACKAGES && available)
      .flatMap(({ package_item_details = [] }) => package_item_details)
      .filter(isNew)
      .map((item) => ({ ...item, category: 'Package Items', available: true })),
  ];
}

export function withParts(items: readonly SoldItem[], parts: readonly IntegrationPart[]): MappedItem[] {
  return items.map((item) => {
    const stored = parts.find(({ PartNumber }) => PartNumber === item.part_number);
    return { ...item, stored, integrationPart: stored?.IntegrationPartNumber ?? '' };
  });
}

export const changedParts = (items: readonly MappedItem[], integrationId: number): IntegrationPart[] =>
  items
    .filter(({ integrationPart, stored }) => integrationPart !== (stored?.IntegrationPartNumber ?? ''))
    .map(({ part_number, integrationPart, stored }) => ({
      ...(stored ?? IntegrationService.buildIntegrationPart(integrationId, part_number, integrationPart)),
      IntegrationPartNumber: integrationPart,
    }));
