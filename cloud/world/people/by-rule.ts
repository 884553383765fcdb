const FIRST_SYSTEM = 6201;
const MOST = 7;
/** The systems that were installed today. */
const NEW = [6201, 6202, 6203, 6204];

/** How many days before the start a system was installed, by its id. */
export const ageByRule = (id: number): number => (NEW.includes(id) ? 0 : (id % 900) + 1);

/**
 * The systems of the customer at that position, from 0. Each customer has one more than the one before, up to six. Then
 * it begins again with none.
 */
export function systemsByRule(place: number): number[] {
  const count = place % MOST;
  const before = (((place - count) / MOST) * (MOST * (MOST - 1))) / 2 + (count * (count - 1)) / 2;
  return Array.from({ length: count }, (_, index) => FIRST_SYSTEM + before + index);
}
