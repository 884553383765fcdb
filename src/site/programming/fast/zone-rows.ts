import { allEnded } from '@/common/lib/all-ended';
import { pristineOf } from '@/common/programming/concepts';
import { findItem } from '@/common/programming/compare';
import type { Panel } from '@/common/programming/panel';
import { isSensor } from '@/common/programming/sensors';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { focus } from '@/common/widgets/focus';
import { computed, reactive, ref } from 'vue';

export interface ZoneRow {
  readonly number: number;
  readonly name: string;
  readonly tipe: string;
  readonly area_list: string;
  readonly serial: string;
  /** Whether its serial number is being typed. */
  readonly isOpen: boolean;
  /** Whether the panel lacks this zone. */
  readonly isNew: boolean;
}

const text = (value: unknown) => String((value ?? '') as string).trim();

/** The typed serial numbers by zone, and the zones that were switched off. */
export interface TypedRows {
  readonly serials: readonly (readonly [number: number, serial: string])[];
  readonly off: readonly number[];
}

/**
 * The zones that are prepared for a model, with what the panel has of them. A zone is switched on by typing the serial
 * number of its device, and off by removing it. The panel's programming is changed only when it is sent.
 */
export function useZoneRows(panel: Panel, templates: () => readonly Item[], before?: TypedRows) {
  const typed = reactive(new Map(before?.serials));
  const opened = reactive(new Set([...typed].flatMap(([number, serial]) => (isSensor(serial) ? [] : number))));
  const off = reactive(new Set(before?.off));
  const zoneDeleted = ref(off.size > 0);

  const zoneOf = (number: number) => findItem(panel.zone_informations, 'number', number);
  const storedZone = (number: number) => findItem(pristineOf(panel, 'zone_informations') as Item[], 'number', number);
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

  /** The name of another zone with the same serial number, on the panel or switched on here. */
  function holderOf({ number, serial }: ZoneRow): string | undefined {
    const isHolder = (zone: Item) => Number(zone.number) !== number && serialOf(Number(zone.number)) === serial;
    const holder = panel.zone_informations?.find(isHolder) ?? templates().find(isHolder);
    return holder && text(holder.name);
  }

  /** Opens the field for the serial number. A zone that was switched off by mistake gets its number back. */
  function open({ number }: ZoneRow): void {
    off.delete(number);
    opened.add(number);
    focus(`serial-${number}`);
  }

  /** Checks the serial number when the user leaves the field. False if it is wrong, so that the user has to stay. */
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
   * Writes the changes into the panel's programming. Returns the names of zones that could not be added, as the rest is
   * sent all the same, and the deletions of those that were switched off.
   */
  async function merge(): Promise<{ refused: readonly string[]; deletions: readonly Promise<void>[] }> {
    const refused: string[] = [];
    const additions = rows.value
      .filter(({ number }) => typed.get(number))
      .map(({ number, name, serial }) =>
        switchOn(number, serial).catch((failure) => {
          showFailure(failure);
          refused.push(`Zone ${number} ${name}`);
        }),
      );
    const deletions = [...off].flatMap((number) => {
      const zone = zoneOf(number);
      return zone ? panel.deleteItem('zone_informations', zone) : [];
    });
    await allEnded(additions);
    return { refused, deletions };
  }

  /**
   * To be called after a send: forgets the changes that the panel has accepted, and opens the zones that it has
   * refused.
   */
  function settle(): void {
    const refused = panel.errors?.zone_informations;
    for (const [number, serial] of typed) {
      if (refused?.[panel.padNumber('zone_informations', number)]) opened.add(number);
      if (text(storedZone(number)?.serial_no) === serial) typed.delete(number);
    }
    for (const number of off) if (!storedZone(number)) off.delete(number);
  }

  /** Drops the changes to zones of the panel. Serial numbers that were typed for other zones stay. */
  function discardChanges(): void {
    for (const number of typed.keys()) if (storedZone(number)) typed.delete(number);
    off.clear();
  }

  return reactive({
    rows,
    zoneDeleted,
    /** Whether there are changes that are not in the panel's programming yet. */
    isChanged: computed(() => typed.size + off.size > 0),
    /** Whether retrieving the panel's programming would discard changes. */
    wouldLose: computed(() => off.size > 0 || [...typed.keys()].some(storedZone)),
    open,
    type: ({ number }: ZoneRow, serial: string) => typed.set(number, serial),
    blurSerialNumber,
    fastDeleteZoneClick,
    merge,
    settle,
    discardChanges,
    take: (): TypedRows => ({ serials: [...typed], off: [...off] }),
  });
}
