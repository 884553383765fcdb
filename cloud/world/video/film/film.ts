import { draw, type Frame } from './frame';
import { encode } from './h264';
import { head, join, piece } from './mp4';

/** Milliseconds. */
export const PIECE = 2000;
const FRAME = 200;

/** A clock on the wall as a film shows it: "12-24 01:28:34". */
const shown = (clock: number) => new Date(clock).toISOString().slice(5, 19).replace('T', ' ');

/** Piece `number` of a film whose clock stood at `from` when it began. */
export function filmPiece(number: number, from: number) {
  const start = number * PIECE;
  let before: Frame | undefined;
  const pictures = Array.from({ length: PIECE / FRAME }, (_, place) => {
    const frame = draw(shown(from + start + place * FRAME), start / FRAME + place);
    const picture = encode(frame, before, place);
    before = frame;
    return picture;
  });
  return piece(number + 1, start, FRAME, pictures);
}

/** A film that ends, as one file. */
export const wholeFilm = (pieces: number, from: number) =>
  join(head(pieces * PIECE), ...Array.from({ length: pieces }, (_, number) => filmPiece(number, from)));

export { head as filmHead } from './mp4';
