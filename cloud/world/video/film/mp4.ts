/*
 * Builds a fragmented MP4 around H.264 pictures. The result of head comes first and describes one
 * track with empty sample tables, because each result of piece carries its own table of lengths
 * and durations. Boxes are built from the inside out, so a body is complete before its length is
 * written. The track counts 1000 units in a second, so milliseconds go in unchanged.
 */
import { HEIGHT, WIDTH } from './frame';
import { PICTURES, SEQUENCE } from './h264';

type Bytes = Uint8Array<ArrayBuffer>;

export const join = (...parts: readonly ArrayLike<number>[]): Bytes => {
  const all = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    all.set(part, at);
    at += part.length;
  }
  return all;
};
/**
 * DataView puts the high byte first by default, as MP4 needs, and keeps the low bits of a value
 * that is too large. The start time in piece relies on that for its lower half.
 */
const numbers =
  (size: 2 | 4) =>
  (...values: readonly number[]): Bytes => {
    const view = new DataView(new ArrayBuffer(size * values.length));
    for (const [place, value] of values.entries())
      if (size === 2) view.setUint16(2 * place, value);
      else view.setUint32(4 * place, value);
    return new Uint8Array(view.buffer);
  };
const [short, long] = [numbers(2), numbers(4)];
const text = (words: string) => new TextEncoder().encode(words);
const blank = (length: number) => new Uint8Array(length);

/**
 * The length counts itself and the name, hence the 8. Names need four ASCII characters, so 'url '
 * ends with a space.
 */
function box(name: string, ...parts: readonly ArrayLike<number>[]): Bytes {
  const body = join(...parts);
  return join(long(body.length + 8), text(name), body);
}

/** The matrix for a picture that is neither turned nor stretched. */
const UPRIGHT = long(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000);
const A_SECOND = 1000;

/** The beginning of a film: its format, and its length in milliseconds. A live stream has none. */
export function head(duration = 0): Bytes {
  // 0xff announces four bytes of length before each picture, which must match what piece writes.
  const codec = box(
    'avcC',
    [1, SEQUENCE[1], SEQUENCE[2], SEQUENCE[3], 0xff, 0xe1],
    short(SEQUENCE.length),
    SEQUENCE,
    [1],
    short(PICTURES.length),
    PICTURES,
  );
  const picture = box(
    'avc1',
    blank(6),
    short(1),
    blank(16),
    short(WIDTH, HEIGHT),
    long(0x480000, 0x480000, 0),
    short(1),
    blank(32),
    short(24, 0xffff),
    codec,
  );
  const samples = box(
    'stbl',
    box('stsd', long(0, 1), picture),
    box('stts', long(0, 0)),
    box('stsc', long(0, 0)),
    box('stsz', long(0, 0, 0)),
    box('stco', long(0, 0)),
  );
  const media = box(
    'mdia',
    box('mdhd', long(0, 0, 0, A_SECOND, 0), short(0x55c4, 0)),
    box('hdlr', long(0, 0), text('vide'), long(0, 0, 0), [0]),
    box('minf', box('vmhd', long(1, 0, 0)), box('dinf', box('dref', long(0, 1), box('url ', long(1)))), samples),
  );
  const track = box(
    'trak',
    box('tkhd', long(3, 0, 0, 1, 0, duration, 0, 0), short(0, 0, 0, 0), UPRIGHT, long(WIDTH << 16, HEIGHT << 16)),
    media,
  );
  const inPieces = box(
    'mvex',
    ...(duration ? [box('mehd', long(0, duration))] : []),
    box('trex', long(0, 1, 1, 0, 0, 0)),
  );
  return join(
    box('ftyp', text('iso5'), long(512), text('iso5iso6mp41')),
    box(
      'moov',
      box('mvhd', long(0, 0, 0, A_SECOND, duration, 0x10000), short(0x100, 0), long(0, 0), UPRIGHT, blank(24), long(2)),
      track,
      inPieces,
    ),
  );
}

/**
 * The first picture of a piece is marked as whole, so callers must pass one there that needs no
 * earlier picture.
 */
const [WHOLE, CHANGES] = [0x2000000, 0x1010000];

/** The next piece of a film: pictures that are shown for `each` milliseconds, from `start` on. */
export function piece(number: number, start: number, each: number, pictures: readonly Uint8Array[]): Bytes {
  const samples = pictures.map((picture) => join(long(picture.length), picture));
  const runFrom = (offset: number) =>
    box(
      'trun',
      long(0x000701, samples.length, offset),
      ...samples.map(({ length }, place) => long(each, length, place ? CHANGES : WHOLE)),
    );
  const table = (offset: number) =>
    box(
      'moof',
      box('mfhd', long(0, number)),
      box(
        'traf',
        box('tfhd', long(0x20000, 1)),
        box('tfdt', long(0x1000000, Math.floor(start / 2 ** 32), start)),
        runFrom(offset),
      ),
    );
  // The table is built once with 0 just to measure it, since the offset takes four bytes whatever
  // its value. Ten pictures give 208 bytes, and the 8 bytes before the mdat body make the offset
  // 216.
  return join(table(table(0).length + 8), box('mdat', ...samples));
}
