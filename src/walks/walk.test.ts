// Random orders of work: whatever people do, and whatever happens meanwhile, every panel ends with what they meant, and
// they are told by name what couldn't go. `ledger.ts` is the judge, `steps.ts` has all that people do.
//
//     SEEDS=1-100 STEPS=40 PANELS=5001,5013 npx vitest run --project unit src/walks/
//
// `ONLY` and `NOT` choose among the steps, like NOT='swap the panel,restore a backup'. The same seed takes the same steps.
import { enableAutoUnmount } from '@vue/test-utils';
import { afterEach, expect, test, vi } from 'vitest';
import { openOffice } from './office';
import { STEPS } from './steps';
import { startWalk } from './walk';

enableAutoUnmount(afterEach);
// There is no store for keys here.
vi.mock('@/common/device/cipher', () => ({
  browserCipher: { encrypt: async (text: string) => text, decrypt: async (text: string) => text },
}));

const {
  PANELS = '5001,5003,5006,5007,5008,5009,5011,5013,5014',
  SEEDS = '1',
  STEPS: LENGTH = '20',
  ONLY,
  NOT,
} = process.env;
const [first, last = first] = SEEDS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, place) => first + place);
const walks = PANELS.split(',').flatMap((id) => seeds.map((seed) => [Number(id), seed] as const));

const isWanted = (name: string) => (ONLY?.split(',').includes(name) ?? true) && !NOT?.split(',').includes(name);
const bag = Object.entries(STEPS).flatMap(([name, [often, step]]) => (isWanted(name) ? Array(often).fill(step) : []));

/** Buildings of the same customer, which get some changes together with the first. */
const TOGETHER: Partial<Record<number, readonly number[]>> = { 5001: [5003, 5004], 5006: [5007, 5008] };

test.each(walks)(
  'everybody at panel %i gets what was meant for them: seed %i',
  { timeout: 600_000 },
  async (id, seed) => {
    const walk = await startWalk([id, ...(TOGETHER[id] ?? [])], seed);
    const office = await openOffice(walk);
    let wrong: readonly string[] = [];
    for (let step = 0; step < Number(LENGTH) && !wrong.length; step++) {
      await walk.take(() => walk.pick(bag)(walk, office));
      office.settle();
      wrong = await walk.judge();
    }
    expect(wrong, `${wrong.join('\n')}\n\nafter these steps:\n${walk.steps.join('\n')}\n\n`).toEqual([]);
  },
);
