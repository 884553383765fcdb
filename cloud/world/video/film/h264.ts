import { Bits, unit } from './bits';
import { BLOCK, COLUMNS, type Frame, ROWS, WIDTH } from './frame';

// Writes films without an encoder: changed blocks are stored uncompressed, and all others are skipped.

/** What a player must know before the first picture: the size, and that nothing is compressed. */
export const SEQUENCE = unit(
  0x67,
  new Bits()
    .fixed(66, 8)
    .fixed(0xc0, 8)
    .fixed(30, 8)
    .count(0, 0, 2, 1)
    .fixed(0, 1)
    .count(COLUMNS - 1, ROWS - 1)
    .fixed(0b1100, 4),
);
export const PICTURES = unit(
  0x68,
  new Bits().count(0, 0).fixed(0, 2).count(0, 0, 0).fixed(0, 3).count(0, 0, 0).fixed(0b100, 3),
);

const RAW_BLOCK = 25;
/** The same for a picture that builds on the previous one. */
const RAW_BLOCK_AGAIN = 30;
const COLOUR = [...Array<number>(64).fill(120), ...Array<number>(64).fill(132)];

/** The positions at which the lines of a block begin. */
function linesOf(block: number): number[] {
  const corner = Math.floor(block / COLUMNS) * BLOCK * WIDTH + (block % COLUMNS) * BLOCK;
  return Array.from({ length: BLOCK }, (_, line) => corner + line * WIDTH);
}

function isSame(frame: Frame, before: Frame, lines: readonly number[]): boolean {
  for (const first of lines)
    for (let point = first; point < first + BLOCK; point++) if (frame[point] !== before[point]) return false;
  return true;
}

/** Writes one picture: whole, or only what has changed since the previous one. */
export function encode(frame: Frame, before: Frame | undefined, number: number): Uint8Array {
  const bits = new Bits().count(0, before ? 5 : 7, 0).fixed(number & 15, 4);
  if (before) bits.fixed(0, 3);
  else bits.count(0).fixed(0, 2);
  bits.count(0, 1);
  let skipped = 0;
  for (let block = 0; block < COLUMNS * ROWS; block++) {
    const lines = linesOf(block);
    if (before && isSame(frame, before, lines)) {
      skipped++;
      continue;
    }
    if (before) bits.count(skipped);
    skipped = 0;
    bits.count(before ? RAW_BLOCK_AGAIN : RAW_BLOCK).toFullByte();
    for (const first of lines) bits.raw(frame.subarray(first, first + BLOCK));
    bits.raw(COLOUR);
  }
  if (skipped) bits.count(skipped);
  return unit(before ? 0x41 : 0x65, bits);
}
