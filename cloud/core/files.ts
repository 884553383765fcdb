import { IMAGE_SIZES } from '@/common/config/media';
import { refuse } from './errors';
import type { Context } from 'hono';

const SIZES = Object.values(IMAGE_SIZES);

/** Resized copies of a picture are in a folder with the picture's name. The copy without a suffix is the original. */
const SIZED = new RegExp(`/([^/]+)/\\1(?:${SIZES.map(({ suffix }) => suffix).join('|')})?(\\.\\w+)$`);

/**
 * The path of a resized copy: for `/a/b.jpg` and THUMB, `/a/b/b_100w_100h_max.jpg`. Unknown sizes give the first one.
 */
export function inSize(path: string, name: unknown): string {
  const { suffix } = SIZES.find(({ URLParameter }) => URLParameter === name) ?? SIZES[0];
  return path.replace(/([^/]+)(\.\w+)$/, `$1/$1${suffix}$2`);
}

export interface StoredFile {
  readonly type: string;
  readonly content: string | Uint8Array<ArrayBuffer>;
}

/** Stored files by their path on the image service, `/Uploads/...`. All sizes of a picture return the original. */
export class Files {
  readonly #files = new Map<string, StoredFile>();

  put(path: string, file: StoredFile): string {
    this.#files.set(path, file);
    return path;
  }
  get(path: string): StoredFile | undefined {
    return this.#files.get(path) ?? this.#files.get(path.replace(SIZED, '/$1$2'));
  }
  /** The paths of the files in a folder, oldest first. */
  list(folder: string): string[] {
    return [...this.#files.keys()].filter((path) => path.startsWith(`${folder}/`));
  }
  /** Deletes a file. The path may be that of any of its sizes. */
  delete(path: string): boolean {
    return this.#files.delete(path) || this.#files.delete(path.replace(SIZED, '/$1$2'));
  }
}

export const files = () => new Files();

/** The address of a stored file, for pages. */
export const addressOf = (path: string): string => `/cloud/imageApiUrl${path}`;

const PICTURES = ['image/jpeg', 'image/png', 'image/gif', 'image/webp'];
const MOST_BYTES = 10_000_000;

/** The picture in this part of a form. Without a name, the first one in any part. */
export async function pictureOf(call: Context, part?: string): Promise<StoredFile> {
  const form = await call.req.parseBody();
  const file = part ? form[part] : Object.values(form).find((value) => typeof value !== 'string');
  if (!file || typeof file === 'string' || Array.isArray(file)) throw refuse(422, { [part ?? 'file']: ['is missing'] });
  if (!PICTURES.includes(file.type)) throw refuse(422, { [part ?? 'file']: ['is no picture'] });
  if (file.size > MOST_BYTES) throw refuse(422, { [part ?? 'file']: ['is too large'] });
  return { type: file.type, content: new Uint8Array(await file.arrayBuffer()) };
}

const escape = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * A drawn picture for the demo world: words on a background of that hue (0 to 360). "light" and "dark" give a
 * transparent picture for such a background.
 */
export function drawing(words: string, ground: number | 'light' | 'dark', width = 960, height = 540): StoredFile {
  const size = Math.min(height / 3, (width * 1.2) / Math.max(words.length, 1));
  const painted =
    typeof ground === 'string'
      ? ''
      : `<defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="hsl(${ground} 45% 58%)"/><stop offset="1" stop-color="hsl(${ground + 40} 50% 32%)"/></linearGradient></defs><rect width="100%" height="100%" fill="url(#g)"/>`;
  return {
    type: 'image/svg+xml',
    content: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${painted}<text x="50%" y="50%" dy=".35em" text-anchor="middle" font-family="system-ui, sans-serif" font-weight="600" font-size="${size}" fill="${ground === 'light' ? '#1d3557' : '#fff'}">${escape(words)}</text></svg>`,
  };
}
