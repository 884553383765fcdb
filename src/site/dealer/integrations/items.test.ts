/*
 * Checks which items are offered for mapping, and which part codes are sent after the user has
 * typed.
 */
import type { CustomItemRecord, StoreItem } from '@/common/api/store';
import { IntegrationService } from '@/common/integrations/integration-service';
import { expect, test } from 'vitest';
import { changedParts, soldItems, typeCode, withParts } from './items';

const item = (part_number: string, category: string, more: Partial<StoreItem> = {}): StoreItem => ({
  part_number,
  category,
  price: 1,
  available: true,
  ...more,
});
const packOf = (...parts: string[]) => ({ package_item_details: parts.map((part_number) => ({ part_number })) });
/**
 * The defaults pass both filters of `soldItems`, so a test overrides just the property that should
 * exclude the item.
 */
const own = (title: string, more: Partial<CustomItemRecord>): CustomItemRecord => ({
  title,
  price: 1,
  available: true,
  billing_type: 'once',
  sales_tax_type: 'taxable',
  application: 'sales_app',
  ...more,
});

test('each item that can be sold is listed once, even if several packages contain it', () => {
  const items = soldItems(
    [
      item('PACK-1', 'Packages', packOf('KEYPAD', 'SIREN')),
      item('PACK-2', 'Packages', packOf('SIREN')),
      item('PACK-3', 'Packages', { ...packOf('OLD'), available: false }),
      item('KEYPAD', 'Keypads'),
    ],
    [own('Cable', {}), own('Watch', { billing_type: 'recurring' }), own('Sticker', { application: 'costore' })],
  );
  // KEYPAD is sold alone, so its package does not add it again. SIREN is in two packages but
  // appears once, and OLD is only in a package that is not available. Watch is recurring and
  // Sticker belongs to another application.
  expect(items.map(({ part_number, category }) => `${category}: ${part_number}`)).toEqual([
    'Keypads: KEYPAD',
    'Custom Parts: Cable',
    'Package Items: SIREN',
  ]);
});

test('only items with a changed part number are sent', () => {
  const stored = { ...IntegrationService.buildIntegrationPart(7, 'B', 'SED-2'), Description: 'kept' };
  const items = withParts(
    ['A', 'B', 'C'].map((part) => item(part, 'Keypads')),
    [stored],
  );
  const typed = {};
  // Codes go to the items by position, so a shorter list leaves the later items untouched.
  const type = (codes: string[]) => codes.forEach((code, at) => typeCode(typed, items[at], code));
  type(['SED-1', 'SED-3', 'SED-4']);
  // Returns to the stored codes, which must remove the entries instead of sending them.
  type(['', 'SED-2', '']);
  expect(changedParts(items, typed, 7)).toEqual([]);
  // Emptying the stored code of B is a change too, and must keep its other properties.
  type(['SED-1', '']);
  expect(changedParts(items, typed, 7)).toMatchObject([
    { IntegrationId: 7, PartNumber: 'A', IntegrationPartNumber: 'SED-1' },
    { PartNumber: 'B', IntegrationPartNumber: '', Description: 'kept' },
  ]);
});
