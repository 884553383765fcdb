const FIRST = 'Ann Ben Cleo Dev Eva Finn Gia Hugo Ida Joel Kim Liam Mona Noah Olga Paul Rosa Sven Tara Wes'.split(' ');
const LAST = 'Adler Brandt Cole Diaz Evans Foster Grant Hayes Irwin Jensen Keller Lee Moore Novak'.split(' ');

/** A first and last name for a generated person. */
export const nameOf = (index: number): [first: string, last: string] => [
  FIRST[index % FIRST.length],
  LAST[Math.floor(index / FIRST.length) % LAST.length],
];
