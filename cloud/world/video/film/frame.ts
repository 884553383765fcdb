/** A block is 16 points wide and high. */
export const BLOCK = 16;
export const COLUMNS = 20;
export const ROWS = 11;
export const WIDTH = COLUMNS * BLOCK;
export const HEIGHT = ROWS * BLOCK;

/** The shapes of the signs, with five bits for each line. */
const SIGNS: Readonly<Record<string, readonly number[]>> = {
  '0': [14, 17, 19, 21, 25, 17, 14],
  '1': [4, 12, 4, 4, 4, 4, 14],
  '2': [14, 17, 1, 2, 4, 8, 31],
  '3': [31, 2, 4, 2, 1, 17, 14],
  '4': [2, 6, 10, 18, 31, 2, 2],
  '5': [31, 16, 30, 1, 1, 17, 14],
  '6': [6, 8, 16, 30, 17, 17, 14],
  '7': [31, 1, 2, 4, 8, 8, 8],
  '8': [14, 17, 17, 14, 17, 17, 14],
  '9': [14, 17, 17, 15, 1, 2, 12],
  ':': [0, 4, 0, 0, 0, 4, 0],
  '-': [0, 0, 0, 31, 0, 0, 0],
};
const DOT = 3;

/** The brightness of each point of a picture. */
export type Frame = Uint8Array;

function paint(frame: Frame, left: number, top: number, width: number, height: number, brightness: number): void {
  for (let row = top; row < top + height; row++) frame.fill(brightness, row * WIDTH + left, row * WIDTH + left + width);
}

const ROOM: Frame = new Uint8Array(WIDTH * HEIGHT);
for (let row = 0; row < HEIGHT; row++)
  for (let stripe = 0; stripe < WIDTH / 32; stripe++)
    paint(ROOM, stripe * 32, row, 32, 1, 50 + (row >> 1) + (stripe % 2) * 12);

/** Draws a wall with the time on it, and somebody who walks past. `step` is how far they are. */
export function draw(time: string, step: number): Frame {
  const frame = ROOM.slice();
  paint(frame, (step * 8) % (WIDTH - BLOCK), 140, BLOCK, BLOCK, 200);
  for (const [place, sign] of time.split('').entries())
    for (const [row, bits] of (SIGNS[sign] ?? []).entries())
      for (let column = 0; column < 5; column++)
        if (bits & (16 >> column)) paint(frame, 8 + place * 18 + column * DOT, 20 + row * DOT, DOT, DOT, 235);
  return frame;
}
