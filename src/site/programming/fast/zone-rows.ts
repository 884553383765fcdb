import { pristineOf } from '@/common/programming/concepts';
import { findItem } from '@/common/programming/compare';
import type { Panel } from '@/common/programming/panel';
import { isSensor } from '@/common/programming/sensors';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { tell } from '@/common/ui/failures';
import { focus } from '@/common/widgets/focus';
import { computed, reactive, ref } from 'vue';

export interface ZoneRow {
  readonly number: number;
  readonly name: string;
  readonly tipe: string;
  readonly area_list: string;
  readonly serial: string;
  /** Its serial number is being typed. */
  readonly isOpen: boolean;
  /** The panel has no such zone. */
  readonly isNew: boolean;
}

const text = (value: unknown) => String((value ?? '') as string).trim();

/** Serial numbers by zone, and the zones that were switched off. */
export interface TypedRows {
  readonly serials: readonly (readonly [number: number, serial: string])[];
  readonly off: readonly number[];
}

/**
 * The zones that a model is ready for, as the panel has them. One is switched on by the serial number of its device, and
 * off by taking that away; the panel's programming only learns of it when it is sent.
 */
export function useZoneRows(panel: Panel, templates: () => readonly Item[], before?: TypedRows) {
  const typed = reactive(new Map(before?.serials));
  const opened = reactive(new Set([...typed].flatMap(([number, serial]) => (isSensor(serial) ? [] : number))));
  const off = reactive(new Set(before?.off));
  const zoneDeleted = ref(off.size > 0);

  const zoneOf = (number: number) => findItem(panel.zone_informations, 'number', number);
  const held = (number: number) => findItem(pristineOf(panel, 'zone_informations') as Item[], 'number', number);
  const serialOf = (number: number) => typed.get(number) ?? (off.has(number) ? '' : text(zoneOf(number)?.serial_no));

  const rows = computed(() =>
    templates().map((template): ZoneRow => {
      const number = Number(template.number);
      const zone = zoneOf(number);
      const { name, tipe, area_list } = zone ?? template;
      return {
        number,
        name: text(name),
        tipe: text(tipe),
        area_list: text(area_list),
        serial: serialOf(number),
        isOpen: opened.has(number),
        isNew: !zone || zone.isNew === true,
      };
    }),
  );

  /** Who has the serial number already: a zone of the panel, else one that is switched on here. */
  function holderOf({ number, serial }: ZoneRow): string | undefined {
    const isHolder = (zone: Item) => Number(zone.number) !== number && serialOf(Number(zone.number)) === serial;
    const holder = panel.zone_informations?.find(isHolder) ?? templates().find(isHolder);
    return holder && text(holder.name);
  }

  /** One that was switched off by mistake has its serial number again. */
  function open({ number }: ZoneRow): void {
    off.delete(number);
    opened.add(number);
    focus(`serial-${number}`);
  }

  /** False while the field can't be left: what stands in it is wrong. */
  function blurSerialNumber(row: ZoneRow): boolean {
    const { number, serial } = row;
    if (serial && !isSensor(serial)) return false;
    const holder = serial ? holderOf(row) : undefined;
    if (holder !== undefined) {
      alerts.push({ type: 'error', text: `Serial Number ${serial} is already being used on Zone ${holder}` });
      typed.set(number, '');
      focus(`serial-${number}`);
      return false;
    }
    if (serial) opened.delete(number);
    else fastDeleteZoneClick(row);
    return true;
  }

  function fastDeleteZoneClick({ number }: ZoneRow): void {
    typed.delete(number);
    opened.delete(number);
    if (!serialOf(number)) return;
    off.add(number);
    zoneDeleted.value = true;
  }

  async function switchOn(number: number, serial_no: string): Promise<void> {
    const template = templates().find((one) => Number(one.number) === number);
    const own = { number: panel.padNumber('zone_informations', number), serial_no, isOpen: false };
    const known = zoneOf(number);
    panel.touch('zone_informations', number);
    if (known) known.serial_no = serial_no;
    else Object.assign(await panel.newItem('zone_informations'), template, own);
  }

  /**
   * Brings what was done here into the panel's programming, and names the zones that could not be added: the rest is sent
   * all the same. Fails when one can't be deleted.
   */
  async function merge(): Promise<string[]> {
    const refused: string[] = [];
    const additions = rows.value
      .filter(({ number }) => typed.get(number))
      .map(({ number, name, serial }) =>
        switchOn(number, serial).catch((failure) => {
          tell(failure);
          refused.push(`Zone ${number} ${name}`);
        }),
      );
    const deletions = [...off].flatMap((number) => {
      const zone = zoneOf(number);
      return zone ? panel.deleteItem('zone_informations', zone) : [];
    });
    const results = await Promise.allSettled([...additions, ...deletions]);
    const failed = results.find((result) => result.status === 'rejected');
    if (failed) throw failed.reason;
    return refused;
  }

  /** What the panel holds by now is no edit any more. What it has refused stands open, to be mended. */
  function settle(): void {
    const refused = panel.errors?.zone_informations;
    for (const [number, serial] of typed) {
      if (refused?.[panel.padNumber('zone_informations', number)]) opened.add(number);
      if (text(held(number)?.serial_no) === serial) typed.delete(number);
    }
    for (const number of off) if (!held(number)) off.delete(number);
  }

  /** The zones as the panel has them. What was typed for others stays. */
  function takeBack(): void {
    for (const number of typed.keys()) if (held(number)) typed.delete(number);
    off.clear();
  }

  return reactive({
    rows,
    zoneDeleted,
    /** Something was done here that the panel's programming doesn't know. */
    isChanged: computed(() => typed.size + off.size > 0),
    /** Retrieving would undo something. */
    wouldLose: computed(() => off.size > 0 || [...typed.keys()].some(held)),
    open,
    type: ({ number }: ZoneRow, serial: string) => typed.set(number, serial),
    blurSerialNumber,
    fastDeleteZoneClick,
    merge,
    settle,
    takeBack,
    take: (): TypedRows => ({ serials: [...typed], off: [...off] }),
  });
}
