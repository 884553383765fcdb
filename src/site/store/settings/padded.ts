import { zpad } from '@/common/filters/numbers';
import type { Format } from '@/common/forms/format';

/** So many digits at least. A field that was emptied is empty. */
export function padded(length: number): Format {
  const fill = (text: string) => text && zpad(text, length);
  return { parse: (text) => fill(String(text ?? '')), leave: fill, inputmode: 'numeric' };
}
