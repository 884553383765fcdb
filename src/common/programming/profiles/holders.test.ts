/*
 * Runs the questions about who still refers to a profile or schedule against a panel loaded from a
 * simulated cloud. `askForHolders` is checked through a spy on the confirm popup, `lossesOf`
 * through the sentence it returns. Each test loads its own panel and edits it step by step, so
 * later expectations depend on earlier changes.
 */
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { programmingCloud } from '../testing';
import { askForHolders, lossesOf } from './holders';

test('before a new profile or schedule gets a number that users or profiles still have, they are named', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001);
  // Answering false stands for a user who declines, which must surface as a `USER_CANCELLED`
  // rejection.
  const asked = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  const held = panel.profiles!.find(({ number }) => Number(number) === 2)!;
  await askForHolders(panel, 'profiles', held);
  expect(asked).not.toHaveBeenCalled(); // it is theirs already

  // Deleting frees number 2 and the new profile takes it, while USER 2 still refers to 2.
  await panel.deleteItem('profiles', held, false);
  const made = await panel.newItem('profiles', false, false);
  expect(Number(made.number)).toBe(2);
  await expect(askForHolders(panel, 'profiles', made)).rejects.toBe('USER_CANCELLED');
  expect(asked.mock.lastCall![1]).toMatch(/^USER 2, .*had the profile 2 that was deleted, and will get this one\.$/);
  asked.mockResolvedValue(true);
  await askForHolders(panel, 'profiles', made);

  // Clears the recorded calls but keeps the answer true, so the final count covers only the
  // schedule question.
  asked.mockClear();
  await askForHolders(panel, 'profiles', { ...made, number: '098' });
  expect(asked).not.toHaveBeenCalled();
  panel.profiles![0].accessible_schedules = [44];
  await panel.sendProgramming('profiles');
  await askForHolders(panel, 'time_schedules', { number: '044', isNew: true });
  expect(asked).toHaveBeenCalledOnce();
});

test('before a profile or schedule is deleted, those who lose it are named, first those who have no other', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001);
  const [first, second, third, ...rest] = panel.profiles!;
  // Puts all users on profile 1 alone, so that only the two changed below can hold profile 2 or 3.
  for (const user of panel.user_codes!) Object.assign(user, { profile1: '001', profile2: '' });
  Object.assign(panel.user_codes![4], { name: 'ANNA', profile1: '002', profile2: '098' }); // 98 was deleted
  Object.assign(panel.user_codes![5], { name: 'BEN', profile1: '003', profile2: '002' });
  for (const profile of panel.profiles!) profile.accessible_schedules = [];
  Object.assign(first, { name: 'VISITORS', accessible_schedules: [4] });
  await panel.sendProgramming(['user_codes', 'profiles']);

  // ANNA's 098 doesn't count as another profile, so 002 is her only one; BEN keeps 003.
  expect(await lossesOf(panel, 'profiles', second)).toBe(
    'It is the only profile of ANNA. It is one of several profiles of BEN.',
  );
  expect(await lossesOf(panel, 'profiles', third)).toBe('It is one of several profiles of BEN.');
  expect(await lossesOf(panel, 'profiles', rest[0])).toBe('');
  // The text '004' has to match the number 4 in the list.
  expect(await lossesOf(panel, 'time_schedules', { number: '004' })).toBe('It is the only schedule of VISITORS.');
});
