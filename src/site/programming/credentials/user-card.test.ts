import { programmingCloud } from '@/common/programming/testing';
import { Popups } from '@/common/ui/popups';
import { atPlace } from '@/two-people/play';
import { expect, test, vi } from 'vitest';
import { type ProgrammingSession, SESSION } from '../session/session';
import { useCards } from './cards';
import { useUserCard } from './user-card';

test.each([
  [
    'somebody has on another system',
    0,
    'taken from this user when saved, but stays valid for user 1 on Conference Centre',
  ],
  ['nobody else has', 1, 'deleted when saved'],
])('before a card is changed that %s, it is told what becomes of it', async (_, place, fate) => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001, ['user_codes']);
  const session = { panel, controlSystem: { id: 5001 } } as unknown as ProgrammingSession;
  const user = { ...panel.user_codes![place] };
  const card = atPlace(
    'user codes',
    {},
    () => useUserCard(useCards(), () => user),
    (app) => app.provide(SESSION, session),
  );
  await card.begin(user);
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  await card.change();
  expect(confirm.mock.lastCall![1]).toBe(`The old card will be ${fate}. Are you sure?`);
  expect([card.isOpen, card.id]).toEqual([true, null]);
  confirm.mockRestore();
});
