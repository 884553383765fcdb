/*
 * Checks how paths are ordered, added, deleted and kept on one interface, with a test cloud behind
 * the panel. The order tests edit a loaded panel and compare either its count of changes or what a
 * fresh load returns after sending. The interface tests replace the confirmation popup with a
 * fixed answer and look only at the local paths.
 */
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { Popups } from '@/common/ui/popups';
import { afterEach, expect, test, vi } from 'vitest';
import { keepOneInterface } from './one-interface';
import { addPath, deleteQuestion, isAdded, movePath, removePath } from './paths';

const MAIN_LODGE = 5001;
afterEach(() => vi.restoreAllMocks());

async function open() {
  const cloud = await programmingCloud();
  const panel = await cloud.loadPanel(MAIN_LODGE, ['communication_paths']);
  // Loads the panel a second time, so that it shows what has arrived in the cloud and not the
  // local edits.
  const stored = async () => (await cloud.loadPanel(MAIN_LODGE, ['communication_paths'])).communication_paths!;
  return { ...cloud, panel, stored };
}

/**
 * Leaves out the number and the transmit delay, as these stay with the place when a path moves.
 */
const contents = (paths: readonly Item[] = []) => paths.map(({ comm_type, rec_ip }) => ({ comm_type, rec_ip }));

test('a new path on top moves the others down, and none is lost', async () => {
  const { panel, stored, writes } = await open();
  const before = contents(panel.communication_paths);
  const delay = panel.communication_paths![0].trn_delay;
  await addPath(panel);
  const path = panel.communication_paths!.at(-1)!;
  // The delay of 15 must not come along to the top, where the path takes over the delay of the
  // former first one.
  Object.assign(path, { comm_type: 'C', trn_delay: '15' });
  panel.initializeSessionData('communication_paths', before.length);
  // The mark is on the last old path, not on the new one. With three old paths it is on number 3,
  // which the move turns into 4.
  panel.setInvalidIndicator(true, 'communication_paths', before.length);

  movePath(panel, before.length, 0);

  expect(path).toMatchObject({ comm_type: 'C', path_type: 'P', trn_delay: delay });
  // Being new belongs to the last number, although the added path is now first: sending creates
  // that number and updates the others.
  expect(panel.communication_paths!.map(({ isNew }) => isNew === true)).toEqual([...before.map(() => false), true]);
  expect(panel.changesOf('communication_paths')).toBe(before.length + 1);
  const { NUMBERS } = panel.session.CONCEPTS!.communication_paths!;
  expect(NUMBERS![before.length + 1].invalidForm).toBe(true); // errors move with their path

  await panel.sendProgramming('communication_paths');
  expect(writes().filter((call) => call.startsWith('POST'))).toHaveLength(1);
  const now = await stored();
  expect(now.map(({ number }) => Number(number))).toEqual([...before.keys(), before.length].map((place) => place + 1));
  expect(contents(now).slice(1)).toEqual(before);
  expect(isAdded(panel, path)).toBe(false);
});

test('a path that was moved and put back leaves nothing to send', async () => {
  const { panel } = await open();
  const last = panel.communication_paths!.length - 1;
  movePath(panel, last, 0);
  expect(panel.changesOf('communication_paths')).toBeGreaterThan(0);
  // Coming first made the path primary, so its former type has to return as well, or a change
  // would remain.
  movePath(panel, 0, last);
  expect(panel.changesOf('communication_paths')).toBe(0);
});

test('cancelling a new path that was moved leaves the others as they were', async () => {
  const { panel, calls } = await open();
  const count = panel.communication_paths!.length;
  await addPath(panel);
  // Forgets the calls made so far, so that the check below covers just the move and the removal.
  calls.length = 0;
  movePath(panel, count, 0);
  await removePath(panel, panel.communication_paths![0]);
  expect(panel.isDirty('communication_paths')).toBe(false);
  expect(calls).toEqual([]);
});

test('a path that is deleted before a new order is sent is the one that the panel loses', async () => {
  const { panel, stored } = await open();
  const [first, , last] = contents(panel.communication_paths);
  movePath(panel, 0, 1);
  const [top] = panel.communication_paths!;
  // The second path now has number 1, under which the panel still stores the first one.
  expect(deleteQuestion(panel, top)).toContain('On the panel it is still Primary - NET.');
  await removePath(panel, top);
  await panel.sendProgramming('communication_paths');
  expect(contents(await stored())).toEqual([first, last]);
});

test.each(['N', 'L'])('a path is put back to %s: so are the others that had followed it to Wi-Fi', async (stored) => {
  const { panel } = await open();
  vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  const [first, second, last] = panel.communication_paths!;
  for (const path of [first, second]) Object.assign(path, { comm_type: 'N', ipv6: 'Y' });
  last.comm_type = stored;
  // Both ways back are covered: N asks again and switches all paths, while L asks nothing and
  // undoes the remembered switch. IPv6 has to return either way.
  for (const way of ['W', stored]) {
    last.comm_type = way;
    await keepOneInterface(panel, last);
    const others = way === 'W' ? { comm_type: 'W', ipv6: 'N' } : { comm_type: 'N', ipv6: 'Y' };
    expect([first, second]).toMatchObject([others, others]);
  }
});

// An undefined answer means that no question may appear. The IPv6 value is that of the first path,
// which loses it only if it goes to Wi-Fi.
test.each([
  { given: 'W', answer: true, types: ['W', 'W'], ipv6: 'N' },
  { given: 'W', answer: false, types: ['N', 'N'], ipv6: 'Y' },
  { given: 'N', answer: undefined, types: ['N', 'N'], ipv6: 'Y' },
  { given: 'L', answer: undefined, types: ['N', 'L'], ipv6: 'Y' },
])('a path is set to $given while another uses the network: $types', async ({ given, answer, types, ipv6 }) => {
  const { panel } = await open();
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(answer === true);
  const [first, second] = [
    { number: '01', comm_type: 'N', ipv6: 'Y' },
    { number: '02', comm_type: given },
  ];
  panel.communication_paths = [first, second];

  // A second question would cover the first one.
  await Promise.all([1, 2].map(() => keepOneInterface(panel, panel.communication_paths![1])));

  expect(confirm).toHaveBeenCalledTimes(answer === undefined ? 0 : 1);
  expect(panel.communication_paths.map(({ comm_type }) => comm_type)).toEqual(types);
  expect(panel.communication_paths[0].ipv6).toBe(ipv6);
});
