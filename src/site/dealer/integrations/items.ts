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

/** An item of the dealer, with its part in Sedona as the cloud has it. */
export interface MappedItem extends SoldItem {
  readonly stored?: IntegrationPart;
}

/** The codes that the user has changed, by the part numbers of the items. */
export type TypedCodes = Record<string, string>;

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

export const withParts = (items: readonly SoldItem[], parts: readonly IntegrationPart[]): MappedItem[] =>
  items.map((item) => ({ ...item, stored: parts.find(({ PartNumber }) => PartNumber === item.part_number) }));

export const storedCode = ({ stored }: MappedItem): string => stored?.IntegrationPartNumber ?? '';

export function typeCode(typed: TypedCodes, item: MappedItem, code: string): void {
  if (code === storedCode(item)) delete typed[item.part_number];
  else typed[item.part_number] = code;
}

export const changedParts = (items: readonly MappedItem[], typed: TypedCodes, integrationId: number) =>
  items
    .filter(({ part_number }) => part_number in typed)
    .map(({ part_number, stored }): IntegrationPart => {
      const code = typed[part_number];
      const part = stored ?? IntegrationService.buildIntegrationPart(integrationId, part_number, code);
      return { ...part, IntegrationPartNumber: code };
    });
