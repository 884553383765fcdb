import { date } from '@/common/filters/dates';
import { looselyEqual } from '../compare';
import type { FieldMeta } from '../types';

/** Printed in place of secrets. */
export const MASK = '••••••';

/** The value as it is shown on the screen, not as the panel stores it. */
export function printed(meta: FieldMeta | undefined, value: unknown): string {
  if (meta?.VALUES) return Object.entries(meta.VALUES).find(([, code]) => looselyEqual(code, value))?.[0] ?? '';
  if (meta?.DISPLAY.Data_Type === 'UTC Time') return value ? date(value as string, 'h:mma', 'UTC') : '';
  return Array.isArray(value) ? value.join(', ') : String((value ?? '') as string);
}
