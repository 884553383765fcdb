import { draw, type Frame } from './frame';
import { encode } from './h264';
import { head, join, piece } from './mp4';

/** In milliseconds. */
export const PIECE = 2000;
const FRAME = 200;

/** The text that a film shows for a time, like "12-24 01:28:34". */
const shown = (clock: number) => new Date(clock).toISOString().slice(5, 19).replace('T', ' ');

/** Piece `number` of a film. `from` is the time on the camera's clock at the film's beginning. */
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

/** A whole film in one file. */
export const wholeFilm = (pieces: number, from: number) =>
  join(head(pieces * PIECE), ...Array.from({ length: pieces }, (_, number) => filmPiece(number, from)));

export { head as filmHead } from './mp4';
