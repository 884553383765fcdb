/*
 * Checks what dropLostFavorites removes from a backup's content, and which schedule names it
 * returns, as the favorite held under 002 varies.
 */
import { expect, test } from 'vitest';
import { dropLostFavorites } from './lost-favorites';

// Names that differ only in case count as the same favorite. MORNING is held in each row, so id 1
// stays.
test.each([
  ['the same one', [{ number: '002', name: 'All Off' }], [], [1, 2]],
  ['nothing', [], ['ALL OFF', 'NIGHT'], [1]],
  ['another one', [{ number: '002', name: 'MOVIE' }], ['ALL OFF', 'NIGHT'], [1]],
])('a schedule runs a favorite of a backup only if the panel has %s under its number', (_, held, lost, ids) => {
  const morning = { number: '001', name: 'MORNING' };
  const content = {
    favorites: [morning, { number: '002', name: 'ALL OFF' }],
    favorite_schedules: [{ number: '002' }],
    time_schedules: [{ number: '001', name: 'NIGHT', favorite_ids: [1, 2] }],
  };
  expect(dropLostFavorites(content, [morning, ...held])).toEqual(lost);
  expect(content.time_schedules[0].favorite_ids).toEqual(ids);
  expect(content.favorite_schedules).toHaveLength(lost.length ? 0 : 1);
});
