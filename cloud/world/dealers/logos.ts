import type { Files, StoredFile } from '../../core/files';

const SIZES = [
  [240, 72],
  [240, 100],
  [100, 100],
] as const;

/** What the file names of each type end with. */
const SUFFIXES = { light_type: '_l', dark_type: '_d', company_store: '', pellora: '' };
export type LogoType = keyof typeof SUFFIXES;

/**
 * Stores the copies of a dealer's logo, with and without the ending of its type in their names. Returns the path of the
 * one for the menu.
 */
export function putLogo(
  kept: Files,
  id: number,
  type: LogoType,
  draw: (width: number, height: number) => StoredFile,
): string {
  const folder = `/Uploads/dealer_logos/${id}/${type}`;
  for (const [width, height] of SIZES)
    for (const suffix of new Set(['', SUFFIXES[type]]))
      kept.put(`${folder}/${id}_${width}x${height}${suffix}.png`, draw(width, height));
  return `${folder}/${id}_240x100.png`;
}
