import { findItem } from '@/common/programming/compare';
import { ITEM_KEYS, nameIn } from '@/common/programming/item-keys';
import type { Item } from '@/common/programming/types';
import { FIXED_AREAS } from '../../cloud/panels/concepts/areas';
import type { ProgrammedConcept } from '../../cloud/panels/definitions';
import { panelOf } from '../../cloud/panels/panels';
import { jobs } from '../../cloud/jobs/jobs';
import type { Walk } from './walk';

export type List = ProgrammedConcept & keyof typeof ITEM_KEYS;

/** People whom the user doesn't see: what they do is always right, as they do it to the panel itself. */
export function othersAt({ cloud, ledger, world, note, newName, newCode, wait }: Walk) {
  const find = (id: number, list: List, name: string) =>
    panelOf(world, id)!
      .own.list(list)
      .find((item) => nameIn(item) === name);
  async function done(): Promise<void> {
    await wait();
    ledger.accept();
  }
  /** Somebody or something else. A sensor with the same serial number would be the same one. */
  const successor = (list: List, item: Item) => ({
    name: newName('NEW '),
    ...(list === 'user_codes' && { code: newCode() }),
    ...Object.fromEntries(
      ['serial_no', 'serial_num'].flatMap((field) => {
        const serial = String((item[field] ?? '') as string);
        return /[1-9A-F]/.test(serial) ? [[field, serial.slice(0, 4) + newCode()]] : [];
      }),
    ),
  });

  return {
    /** A colleague adds somebody or something, under the first number that is free now. `before` had this list earlier. */
    async add(id: number, list: List, before: readonly Item[]): Promise<void> {
      const path = `apiUrl/v2/panels/${id}/${list}`;
      const there = (await cloud.me('GET', path)).data.map((one: object) => Object.values(one)[0]) as Item[];
      const last = before.at(-1)!;
      const free = before.find(({ number }) => !findItem(there, 'number', number));
      const item = free ?? { ...last, number: Number(last.number) + 1 };
      const gets = successor(list, item);
      const { status, data } = await cloud.me('POST', path, { [ITEM_KEYS[list]]: { ...item, ...gets } });
      if (status >= 300) return;
      note(`   a colleague adds ${gets.name} to ${list}, with the number ${String(item.number)}`);
      // Somebody else can be faster. The colleague then reads that it didn't go.
      async function follow(): Promise<void> {
        await wait();
        world.clock.catchUp();
        if (world.of(jobs).get(data.job.uuid)!.status === 'success') ledger.wish({ id, list, name: gets.name, gets });
        else note(`   the panel refuses ${gets.name}`);
      }
      void follow();
    },
    async rename(id: number, list: List, name: string): Promise<void> {
      const item = find(id, list, name);
      if (!item) return;
      const next = newName('NOW ');
      note(`   a colleague renames ${name} to ${next}`);
      await cloud.me('PUT', `apiUrl/v2/panels/${id}/${list}/${String(item.number)}`, {
        [ITEM_KEYS[list]]: { name: next },
      });
      ledger.rename(id, name, next);
      await done();
    },
    async remove(id: number, list: List, name: string): Promise<void> {
      const item = find(id, list, name);
      const isFixed = list === 'area_informations' && ledger.of(id).get('system_options')!.arm_mode in FIXED_AREAS;
      if (!item || isFixed) return;
      note(`   a colleague deletes ${name}`);
      await cloud.me('DELETE', `apiUrl/v2/panels/${id}/${list}/${String(item.number)}`);
      await done();
    },
    /** A colleague deletes somebody, and gives their number to somebody else. */
    async replace(id: number, list: List, name: string): Promise<void> {
      const item = find(id, list, name);
      if (!item) return;
      const next = { ...item, ...successor(list, item) };
      note(`   a colleague deletes ${name}, and ${next.name} gets the number`);
      await cloud.me('DELETE', `apiUrl/v2/panels/${id}/${list}/${String(item.number)}`);
      await wait(); // the number is free when the panel has done that
      await cloud.me('POST', `apiUrl/v2/panels/${id}/${list}`, { [ITEM_KEYS[list]]: next });
      await done();
    },
    /** The same at the keypad: the cloud doesn't know it. */
    async replaceAtKeypad(id: number, list: List, name: string): Promise<void> {
      const item = find(id, list, name);
      if (!item) return;
      const next = successor(list, item);
      note(`   at the keypad ${next.name} replaces ${name}, which the cloud doesn't know`);
      await cloud.turn('panel', { id, memory: { [list]: { [Number(item.number)]: { ...next, credential_id: '' } } } });
      await done();
    },
  };
}

/** Something that others do now with somebody or something, or nothing. Only users are also changed at the keypad. */
export function whatOthersDo(walk: Walk, list: List, name: string, id = walk.id): () => Promise<void> {
  const others = othersAt(walk);
  const all = [
    'rename',
    'remove',
    'replace',
    ...(list === 'user_codes' ? (['replaceAtKeypad'] as const) : []),
  ] as const;
  const what = walk.chance() < 0.3 ? undefined : walk.pick(all);
  return async () => {
    if (what) await others[what](id, list, name);
  };
}
