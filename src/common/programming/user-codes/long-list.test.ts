/*
 * Checks that sending one user of a long list leaves the rest alone and respects what happened on
 * the panel meanwhile. In both tests `cloud.me` plays the colleague: it writes after the panel was
 * loaded, so the panel's copy is out of date when it sends.
 */
import { expect, test } from 'vitest';
import { programmingCloud } from '../testing';

test('one of 2,000 users is sent and read back without the others, and a colleague keeps his change', async () => {
  const cloud = await programmingCloud();
  const panel = await cloud.loadPanel(5002, ['user_codes']);
  const user = panel.user_codes![1233];
  const path = `apiUrl/v2/panels/5002/user_codes/${user.number}`;
  await cloud.me('PUT', path, { user_code: { profile2: '005' } });

  user.name = 'OURS';
  await panel.sendProgramming('user_codes', false, false, user.number);
  // Polled, as the reading back may still be going on when the send resolves.
  await expect.poll(() => cloud.calls.filter((call) => call.startsWith('GET panels')).length).toBe(2);
  await expect.poll(() => user.profile2).toBe('005');
  expect(panel.isDirty('user_codes')).toBe(false);
  const { data } = await cloud.me('GET', 'apiUrl/v2/panels/5002/user_codes?page=13');
  // Index 1233 is entry 33 of page 13, with 100 users on each of the 12 pages before it.
  expect(data[33].user_code).toMatchObject({ number: user.number, name: 'OURS', profile2: '005' });
});

test('a user who was deleted meanwhile is not added again', async () => {
  const cloud = await programmingCloud();
  const panel = await cloud.loadPanel(5002, ['user_codes']);
  const user = panel.user_codes![49];
  await cloud.me('DELETE', `apiUrl/v2/panels/5002/user_codes/${user.number}`);
  user.name = 'OURS';
  await expect(panel.sendProgramming('user_codes', false, false, user.number)).rejects.toThrow('deleted meanwhile');
  expect(cloud.writes()).toEqual([]);
});
