import { noteRead } from '@/common/lib/record-edits';
import { expect, test, vi } from 'vitest';
import { HttpFailure, transport } from './http';
import { saveEdits } from './save-edits';

const OREGON = { name: 'Lodge', country: 'US', state: 'OR', zip: '97201' };
const ONTARIO = { country: 'CA', state: 'ON', zip: 'K1A 0B1' };
const NEVADA = { state: 'NV', zip: '89101' };

test.each<[string, theirs: object, mine: object, saved: object | undefined]>([
  ['another country, another state', ONTARIO, NEVADA, undefined],
  ['another state, another country', NEVADA, ONTARIO, ONTARIO],
  ['another postal code, another state', { zip: '97205' }, { state: 'WA' }, undefined],
  ['another state, another state', { state: 'NV' }, { state: 'WA' }, { state: 'WA' }],
  ['another country, another name', ONTARIO, { name: 'Barn' }, { ...ONTARIO, name: 'Barn' }],
  ['another name, another country', { name: 'Barn' }, ONTARIO, { ...ONTARIO, name: 'Barn' }],
  ['the same by both', ONTARIO, ONTARIO, ONTARIO],
])('an address is never made of those of two people: %s', async (_, theirs, mine, saved) => {
  const record = { ...OREGON };
  noteRead(record);
  Object.assign(record, mine);
  const cloud = { ...OREGON, ...theirs };
  const save = () =>
    saveEdits(record, {
      read: async () => ({ ...cloud }),
      together: { what: 'address', fields: ['country', 'state', 'zip'] },
      write: async (next) => void Object.assign(cloud, next),
    });
  const message = await save().then(() => 'saved', String);
  expect(message).toMatch(saved ? /^saved$/ : /A colleague has changed the address/);
  expect(cloud).toEqual({ ...OREGON, ...theirs, ...saved });
  expect(record).toEqual(cloud);
});

test('a record that a colleague has deleted is not written, and the user learns why', async () => {
  const record = { ...OREGON };
  noteRead(record);
  record.name = 'Barn';
  const write = vi.fn<() => Promise<void>>();
  const saving = saveEdits(record, { read: () => Promise.reject(new HttpFailure(404)), write });
  await expect(saving).rejects.toMatchObject({ status: 404, statusText: 'A colleague has deleted this meanwhile' });
  expect(write).not.toHaveBeenCalled();
});

test.each([
  ['another field', { zip: '97205' }, 'the same', { name: 'Barn', state: 'NV', zip: '97205' }],
  ['nothing, as another user has signed in', { zip: '97205' }, 'another', { name: 'Barn', state: 'NV' }],
])('a second save waits for the first, which is slow, and then saves %s', async (_, typed, user, saved) => {
  const cloud = { ...OREGON };
  let answer!: () => void;
  const slow = new Promise<void>((done) => (answer = done));
  function edit(edits: object, isSlow: boolean) {
    const record = { ...cloud };
    noteRead(record);
    Object.assign(record, edits);
    return saveEdits(record, {
      key: 'lodge',
      async read() {
        const now = { ...cloud };
        if (isSlow) await slow;
        return now;
      },
      together: { what: 'address', fields: ['country', 'state', 'zip'] },
      write: async (next) => void Object.assign(cloud, next),
    });
  }
  const saving = [edit({ name: 'Barn', state: 'NV' }, true), edit(typed, false)];
  await new Promise((done) => setTimeout(done));
  expect(cloud).toEqual(OREGON);
  transport.auth_token = user === 'another' ? 'THEIRS' : undefined;
  answer();
  await Promise.allSettled(saving);
  expect(cloud).toEqual({ ...OREGON, ...saved });
  transport.auth_token = undefined;
});
