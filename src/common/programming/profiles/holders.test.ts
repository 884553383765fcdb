import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { programmingCloud } from '../testing';
import { askForHolders } from './holders';

test('before a new profile or schedule gets a number that users or profiles still have, they are named', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001);
  const asked = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  const held = panel.profiles!.find(({ number }) => Number(number) === 2)!;
  await askForHolders(panel, 'profiles', held);
  expect(asked).not.toHaveBeenCalled(); // it is theirs already

  await panel.deleteItem('profiles', held, false);
  const made = await panel.newItem('profiles', false, false);
  expect(Number(made.number)).toBe(2);
  await expect(askForHolders(panel, 'profiles', made)).rejects.toBe('USER_CANCELLED');
  expect(asked.mock.lastCall![1]).toMatch(/^USER 2, .*had the profile 2 that was deleted, and will get this one\.$/);
  asked.mockResolvedValue(true);
  await askForHolders(panel, 'profiles', made);

  asked.mockClear();
  await askForHolders(panel, 'profiles', { ...made, number: '098' });
  expect(asked).not.toHaveBeenCalled();
  panel.profiles![0].accessible_schedules = [44];
  await panel.sendProgramming('profiles');
  await askForHolders(panel, 'time_schedules', { number: '044', isNew: true });
  expect(asked).toHaveBeenCalledOnce();
});
