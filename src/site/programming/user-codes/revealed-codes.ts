import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { whereIs } from '@/common/programming/identity/whereabouts';
import type { Panel } from '@/common/programming/panel';
import { lookUp, readAgain } from '@/common/programming/read';
import type { Item } from '@/common/programming/types';
import { UserCodeService } from '@/common/programming/user-codes/user-code-service';
import { watchDebounced } from '@vueuse/core';
import { reactive, ref, shallowRef, watch } from 'vue';

const AT_ONCE = 10;

/** The stored codes of the rows that a list shows. They are forgotten when the list closes. */
export function useRevealedCodes(panel: Panel) {
  const isOn = ref(false);
  const rows = shallowRef<readonly Item[]>([]);
  /** By the user's number. Empty if a code could not be read. */
  const codes = shallowRef<ReadonlyMap<unknown, string>>(new Map());
  const begin = lastRun();

  async function ask({ number }: Item): Promise<readonly [unknown, string]> {
    try {
      const code = (await UserCodeService.getPart(panel.panel_id!, number!)).detail.part_num;
      return [number, Number.isNaN(parseInt(String(code), 10)) ? 'N/A' : String(code)];
    } catch (failure) {
      log.debug('A stored code could not be read', failure);
      return [number, ''];
    }
  }

  async function reveal(): Promise<void> {
    const isLate = begin();
    const users = panel.pristine.user_codes ?? [];
    const shown = new Set(isOn.value ? rows.value.map(({ number }) => number) : []);
    const missing = users.filter(({ number }) => shown.has(number) && !codes.value.has(number));
    for (let place = 0; place < missing.length; place += AT_ONCE) {
      const part = missing.slice(place, place + AT_ONCE);
      const answers = await Promise.all(part.map(ask));
      // The cloud knows a code by its number alone, which may have been given to somebody else.
      const now = await lookUp(panel, 'user_codes', part).catch(log.debug);
      if (isLate() || !now) return;
      const isStill = (user: Item) => whereIs(user, users, now).is === 'same';
      if (!part.every(isStill)) return readAgain(panel, 'user_codes'); // the codes of the new list are then read
      codes.value = new Map([...codes.value, ...answers]);
    }
  }
  watch(isOn, reveal);
  watchDebounced(rows, reveal, { debounce: 500 });
  // The codes may have changed, so they are read again.
  watch(
    () => panel.pristine.user_codes,
    () => {
      codes.value = new Map();
      void reveal();
    },
  );

  return reactive({ isOn, rows, codes });
}
