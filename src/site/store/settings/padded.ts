import { zpad } from '@/common/filters/numbers';
import type { Format } from '@/common/forms/format';

/** Adds zeros up to this number of digits. An emptied field stays empty. */
export function padded(length: number): Format {
  const fill = (text: string) => text && zpad(text, length);
  return { parse: (text) => fill(String(text ?? '')), leave: fill, inputmode: 'numeric' };
}
