/*
 * Drives `sendCopy`, which sends a user edited outside the panel's list, against a simulated
 * cloud. Most tests load a panel from their own `programmingCloud`, take a copy of a user, and
 * then let `me` (API requests) or `turn` (the keypad) change the cloud without the panel. The
 * outcome is read from the panel's list, its errors and the requests recorded by `writes()`. The
 * last test leaves panels aside and counts the requests for credentials.
 */
import { noteSeen } from '@/common/programming/identity/sight';
import { numberInsteadOf } from '@/common/programming/items';
import { readAgain } from '@/common/programming/read';
import { beginNew, openCopy, sendCopy } from '@/common/programming/sending/own-copy';
import { programmingCloud } from '@/common/programming/testing';
import { openUser } from '@/common/programming/user-codes/edit';
import { expect, test } from 'vitest';
import { CredentialsService } from '../credentials/credentials-service';

test('a refused user leaves only the reason in the list, and can be sent after a correction', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5023, ['user_codes']);
  const made = await panel.newItem('user_codes');
  const user = { ...made, name: 'GUARD', code: '1004' };
  // Takes the new item out of the list again, so that `user` exists only as a copy and keeps the
  // number 0013.
  await panel.deleteItem('user_codes', made, false);

  await expect(sendCopy(panel, 'user_codes', user)).rejects.toBeDefined();
  expect(panel.changesOf('user_codes')).toBe(0);
  expect(panel.errors!.user_codes!['0013']).toEqual({ code: ['is in use'] });

  // Not awaited yet, so that the next line can check that the list counts no change even while the
  // request is under way.
  const sending = sendCopy(panel, 'user_codes', { ...user, code: '4004' });
  expect(panel.changesOf('user_codes')).toBe(0);
  await sending;
  expect(panel.user_codes!.at(-1)).toMatchObject({ number: '0013', name: 'GUARD' });
  expect(panel.isDirty('user_codes')).toBe(false);
});

test('a new user whose number was taken at the keypad gets the next one', async () => {
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(5013, ['user_codes']);
  const user = { ...(await beginNew(panel, 'user_codes')), name: 'GUARD', code: '4004' };
  const number = user.number!;
  expect(await numberInsteadOf(panel, 'user_codes', number)).toBe(number);
  // The panel's memory is keyed by plain numbers, whereas `number` is a string, hence the
  // conversion.
  await turn('panel', { id: 5013, memory: { user_codes: { [Number(number)]: { name: 'NEIGHBOUR', code: '4711' } } } });
  await expect(sendCopy(panel, 'user_codes', user)).rejects.toBeDefined();
  user.number = await numberInsteadOf(panel, 'user_codes', number);
  expect(Number(user.number)).toBe(Number(number) + 1);
  await sendCopy(panel, 'user_codes', user);
  expect(panel.user_codes!.slice(-2).map(({ name }) => name)).toEqual(['NEIGHBOUR', 'GUARD']);
});

test('a user whom a colleague has deleted counts as new, so that the next try asks for a code', async () => {
  const { loadPanel, me } = await programmingCloud();
  const panel = await loadPanel(5013, ['user_codes']);
  const user = { ...panel.user_codes![3], name: 'GUARD' };
  await me('DELETE', `apiUrl/v2/panels/5013/user_codes/${user.number}`);
  await expect(sendCopy(panel, 'user_codes', user)).rejects.toThrow('was deleted meanwhile');
  // `sendCopy` marks the caller's own object, so the form that holds it can tell that the next
  // attempt creates a user.
  expect(user.isNew).toBe(true);
  await sendCopy(panel, 'user_codes', Object.assign(user, { code: '4004' }));
  // Matching against an array also checks its length: exactly one user may have this number after
  // the second attempt.
  expect(panel.user_codes!.filter(({ number }) => number === user.number)).toMatchObject([{ name: 'GUARD' }]);
});

test('whoever gets the number of a deleted user is not overwritten, though the list was read while it was free', async () => {
  const { loadPanel, me, writes } = await programmingCloud();
  const panel = await loadPanel(5013, ['user_codes']);
  const user = { ...panel.user_codes![3], name: 'GUARD' };
  noteSeen(panel, user); // as their form is open
  await me('DELETE', `apiUrl/v2/panels/5013/user_codes/${user.number}`);
  // After this the list no longer has the user, so only what `noteSeen` recorded can show that the
  // number belonged to someone else.
  await readAgain(panel, 'user_codes');
  await me('POST', 'apiUrl/v2/panels/5013/user_codes', { user_code: { ...user, name: 'INES PARK', code: '4711' } });
  await expect(sendCopy(panel, 'user_codes', user)).rejects.toThrow('is now INES PARK');
  // Requests made through `me` are not counted here, so an empty list means that `sendCopy` itself
  // wrote nothing.
  expect(writes()).toEqual([]);
});

test('a user who is opened and sent unchanged writes nothing to the panel', async () => {
  const { loadPanel, writes } = await programmingCloud();
  const panel = await loadPanel(5013, ['user_codes']);
  const user = { ...panel.user_codes![3] };
  openUser(user);
  await sendCopy(panel, 'user_codes', user);
  expect(writes()).toEqual([]);
});

test('a user who is sent loses deleted profiles, but none that a colleague has just added', async () => {
  const { loadPanel, me, writes } = await programmingCloud();
  const panel = await loadPanel(5001, ['user_codes', 'profiles']);
  const { number } = panel.user_codes![0];
  // Profile 078 is created after the panel has read its profiles, so the loaded list lacks it just
  // as it lacks the deleted 077. Sending must tell the two apart.
  await me('POST', 'apiUrl/v2/panels/5001/profiles', { profile: { ...panel.profiles![0], number: '078' } });
  await me('PUT', `apiUrl/v2/panels/5001/user_codes/${number}`, { user_code: { profile1: '077', profile2: '078' } });
  await panel.fetch('user_codes');
  expect(panel.user_codes![0]).toMatchObject({ profile1: '077', profile2: '078' });

  await sendCopy(
    panel,
    'user_codes',
    Object.assign(openCopy(panel, 'user_codes', panel.user_codes![0]), { name: 'ADA' }),
  );
  expect(writes()).toHaveLength(1);
  // With 077 gone, 078 moves up from the second place to the first, and the second is left empty.
  expect(panel.user_codes![0]).toMatchObject({ profile1: '078', profile2: '' });
});

test('only requests for the same list of cards share an answer', async () => {
  const { calls } = await programmingCloud();
  const [one, same, free, other] = await Promise.all([
    CredentialsService.getForControlSystem(5023, 'all'),
    CredentialsService.getForControlSystem(5023, 'all'),
    CredentialsService.getForControlSystem(5023, 'unassigned'),
    CredentialsService.getForControlSystem(5001, 'all'),
  ]);
  // `toBe` compares identity: both callers get the very same array, and so four calls make three
  // requests.
  expect(same).toBe(one);
  expect([one.length, free.length, other.length]).toEqual([15, 14, 6]);
  expect(calls.filter((call) => call.includes('credentials'))).toHaveLength(3);
});
