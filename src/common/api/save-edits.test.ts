/*
 * Runs `saveEdits` against a cloud that is a plain object in memory, and compares what cloud and
 * form hold afterwards. The first tests make one save each and look at how two people's edits are
 * merged, or refused. The later ones overlap several saves of one record, holding back answers so
 * that a save has to wait for its turn. A form is a copy of `OREGON` passed to `noteRead` before
 * it is edited, as edits are told from that noted state. What `saveEdits` remembers of a session
 * outlives a test, so names or `clearServices` keep the cases apart.
 */
import { clearServices } from '@/common/lib/service';
import { noteRead } from '@/common/lib/record-edits';
import { expect, test, vi } from 'vitest';
import { HttpFailure } from './http';
import { saveEdits } from './save-edits';

const OREGON = { name: 'Lodge', country: 'US', state: 'OR', zip: '97201' };
const ONTARIO = { country: 'CA', state: 'ON', zip: 'K1A 0B1' };
/**
 * Has no country, so it changes only two of the three address fields. Merged into a colleague's
 * `ONTARIO` it gives CA, NV, 89101, which neither person has entered, and the save is refused.
 */
const NEVADA = { state: 'NV', zip: '89101' };

test.each<[string, theirs: object, mine: object, saved: object | undefined]>([
  ['another country, another state', ONTARIO, NEVADA, undefined],
  ['another state, another country', NEVADA, ONTARIO, ONTARIO],
  ['another postal code, another state', { zip: '97205' }, { state: 'WA' }, undefined],
  ['another state, another state', { state: 'NV' }, { state: 'WA' }, { state: 'WA' }],
  ['another country, another name', ONTARIO, { name: 'Barn' }, { ...ONTARIO, name: 'Barn' }],
  ['another name, another country', { name: 'Barn' }, ONTARIO, { ...ONTARIO, name: 'Barn' }],
  ['the same by both', ONTARIO, ONTARIO, ONTARIO],
])('an address is never made of those of two people: %s', async (what, theirs, mine, saved) => {
  const record = { ...OREGON };
  noteRead(record);
  Object.assign(record, mine);
  const cloud = { ...OREGON, ...theirs };
  // The name differs from case to case because the last save is remembered under it. With a shared
  // name, values saved by an earlier case could pass for the user's own and not for a colleague's.
  const save = () =>
    saveEdits(`lodge, ${what}`, record, {
      read: async () => ({ ...cloud }),
      together: { what: 'address', fields: ['country', 'state', 'zip'] },
      write: async (next) => void Object.assign(cloud, next),
    });
  const message = await save().then(() => 'saved', String);
  expect(message).toMatch(saved ? /^saved$/ : /A colleague has changed the address/);
  // After a refusal `saved` is undefined and adds nothing, so this also proves that nothing was
  // written.
  expect(cloud).toEqual({ ...OREGON, ...theirs, ...saved });
  // Holds after a refusal too: the form then shows the colleague's address instead of the user's.
  expect(record).toEqual(cloud);
});

test('a record that a colleague has deleted is not written, and the user learns why', async () => {
  const record = { ...OREGON };
  noteRead(record);
  record.name = 'Barn';
  const write = vi.fn<() => Promise<void>>();
  // The 404 comes from reading, which precedes writing. The save replaces its text but keeps the
  // status, by which `unlessDeleted` recognizes it.
  const saving = saveEdits('barn', record, { read: () => Promise.reject(new HttpFailure(404)), write });
  await expect(saving).rejects.toMatchObject({ status: 404, statusText: 'A colleague has deleted this meanwhile' });
  expect(write).not.toHaveBeenCalled();
});

test.each<[string, later: object, cloud: object, record: object]>([
  ['more is typed', { name: 'Barnhouse', zip: '1' }, {}, { name: 'Barnhouse', zip: '1' }],
  ['it is dropped', OREGON, {}, OREGON],
  ['the first change is taken back', { state: 'OR' }, {}, { state: 'OR' }],
])('what a save sends is settled when it begins, though it has to wait and %s', async (_, later, cloud, record) => {
  const lodge = { ...OREGON };
  noteRead(lodge);
  const stored = { ...OREGON };
  let arrive = () => {};
  const arrived = new Promise<void>((done) => (arrive = done));
  async function write(next: object): Promise<void> {
    await arrived;
    Object.assign(stored, next);
  }
  const save = () => saveEdits('lodge that waits', lodge, { read: async () => ({ ...stored }), write });
  lodge.state = 'NV';
  // `saveEdits` takes the edits during this call, before anything is awaited. "Barn", typed on the
  // next line, therefore belongs to the second save only.
  const first = save();
  lodge.name = 'Barn';
  const second = save();
  Object.assign(lodge, later);
  arrive();
  await Promise.all([first, second]);
  expect(stored).toEqual({ ...OREGON, state: 'NV', name: 'Barn', ...cloud });
  expect(lodge).toEqual({ ...stored, ...record });
  await save(); // what was typed since counts as an edit
  expect(stored).toEqual(lodge);
});

const SAVED = 'saved';
const BOTH = { name: 'Barn', state: 'NV', zip: '97205' };
const OVER = 'STALE_STATE_CALL';
type World = { cloud: typeof OREGON; answer: 'real' | 'refused' | 'lost'; line: (() => void)[] };
const change = (edits: object) => (world: World) => void Object.assign(world.cloud, edits);
/** The session ends, and the call that is on its way is never answered. */
function cutOff({ line }: World): void {
  clearServices();
  // Empties the array in place, as the test holds on to the same one.
  line.length = 0;
}
const say = (answer: World['answer']) => (world: World) => void (world.answer = answer);

/**
 * On a slow line, forms of one record are saved that were all opened before the first save. Each save reads and writes.
 * `starts` says for each form after how many answers it is saved, and `happens` what happens before one of the answers.
 */
test.each<[string, starts: number[], happens: Record<number, (world: World) => void>, cloud: object, ends: string[]]>([
  ['one form', [0], {}, { name: 'Barn', state: 'NV' }, [SAVED]],
  ['two forms', [0, 0], {}, BOTH, [SAVED, SAVED]],
  ['the second while the first is being written', [0, 1], {}, BOTH, [SAVED, SAVED]],
  ['the second after the first has ended', [0, 2], {}, BOTH, [SAVED, SAVED]],
  ['a third, which corrects the first', [0, 0, 1], {}, { ...BOTH, name: 'Shed' }, [SAVED, SAVED, SAVED]],
  ['the first is refused', [0, 0], { 1: say('refused') }, { zip: '97205' }, ['refused', SAVED]],
  ['the answer to the first is lost', [0, 0], { 1: say('lost') }, BOTH, ['lost', SAVED]],
  [
    'a colleague changes the name in between',
    [0, 0],
    { 2: change({ name: 'Inn' }) },
    { ...BOTH, name: 'Inn' },
    [SAVED, SAVED],
  ],
  [
    'a colleague changes the address in between',
    [0, 0],
    { 2: change({ state: 'WA', zip: '98101' }) },
    { name: 'Barn', state: 'WA', zip: '98101' },
    [SAVED, 'A colleague has changed the address'],
  ],
  ['the session ends while the first reads', [0, 0], { 0: cutOff }, {}, [OVER, OVER]],
  [
    'the session ends while the first writes',
    [0, 0],
    { 1: clearServices },
    { name: 'Barn', state: 'NV' },
    [SAVED, OVER],
  ],
  ['the session ends while the second reads', [0, 0], { 2: cutOff }, { name: 'Barn', state: 'NV' }, [SAVED, OVER]],
  ['the session ends while the second writes', [0, 0], { 3: clearServices }, BOTH, [SAVED, SAVED]],
  ['another user saves while the first still reads', [0, 1], { 0: cutOff }, { zip: '97205' }, [OVER, SAVED]],
])('saves of one record on a slow line: %s', async (_, starts, happens, saved, ends) => {
  // The cases share the name "lodge", so the saves remembered from the case before must go.
  clearServices();
  const world: World = { cloud: { ...OREGON }, answer: 'real', line: [] };
  const { line } = world;
  const call = <T>(work: () => T) =>
    new Promise<T>((done, fail) => {
      line.push(() => {
        const { answer } = world;
        world.answer = 'real';
        // A refused call fails without doing its work, while a lost one changes the cloud and then
        // fails. Either holds for one call, as `answer` is back to "real" by now.
        const result = answer === 'refused' ? undefined : work();
        if (answer === 'real') done(result as T);
        else fail(answer);
      });
    });
  // The first two forms both touch the address. The second was opened with OR and finds NV in the
  // cloud. It may still save US, NV, 97205, because NV is known as the user's own last save, even
  // if the answer to that was lost.
  const edits = [{ name: 'Barn', state: 'NV' }, { zip: '97205' }, { name: 'Shed' }];
  const saves = starts.map((start, form) => {
    const record = { ...OREGON };
    noteRead(record);
    Object.assign(record, edits[form]);
    const save = () =>
      saveEdits('lodge', record, {
        read: () => call(() => ({ ...world.cloud })),
        together: { what: 'address', fields: ['country', 'state', 'zip'] },
        write: (next) => call(() => void Object.assign(world.cloud, next)),
      });
    return { start, save };
  });
  const ended: string[] = [];
  // A save takes two answers, so of two forms saved at once the first reads at 0 and writes at 1,
  // and the second reads at 2 and writes at 3. One round is to spare.
  for (let answers = 0; answers < 2 * starts.length + 1; answers++) {
    saves.forEach(({ start, save }, form) => {
      if (start === answers)
        void save().then(
          () => (ended[form] = SAVED),
          (failure) => (ended[form] = String(failure)),
        );
    });
    happens[answers]?.(world);
    // A timer lets all pending promise steps run first, so the next call is on the line before it
    // is answered.
    await new Promise((done) => setTimeout(done));
    line.shift()?.();
    await new Promise((done) => setTimeout(done));
  }
  expect(line).toEqual([]);
  expect(world.cloud).toEqual({ ...OREGON, ...saved });
  // A refusal has a longer text than the table gives. A save that never ended has left no text and
  // fails here.
  expect(ended).toEqual(ends.map((end) => expect.stringContaining(end)));
});
