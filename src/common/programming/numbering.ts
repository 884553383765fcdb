import { type ConceptKey, PANEL_SHARED_CONCEPTS } from '@/common/config/panel-concepts';
import { hasZWaveZones, isZNLPlus } from '@/common/config/panel-models';
import { zpad } from '@/common/filters/numbers';
import { between } from '@/common/lib/numbers';
import { numberRangeToCSV } from '@/common/lib/slots';
import { GYBusService } from '@/common/lib/bus-addresses';
import { itemsOf, pristineOf, takenItems } from './concepts';
import { isOnHostBus } from './capabilities';
import { ADDABLE_BUS_ZONES, handlingOf } from './handling';
import type { Panel } from './panel';
import type { Item } from './types';

export const V_PLEX_BUS = '6';
const V_PLEX_NUMBERS = [501, 601, 701, 801, 901];
const numberOf = ({ number }: Item) => Number(number);
const whole = (number: unknown) => parseInt(String(number), 10);

/** How an item is connected, according to its number. With "either", one of the item's fields says it. */
export type Wiring = 'wired' | 'wireless' | 'either' | 'bus';

/** Numbers below the wireless ones belong to the panel's terminals, numbers above them to its buses. */
function wiresOf(panel: Panel, concept: ConceptKey): (number: number) => 'wired' | 'bus' | undefined {
  const name = concept.toUpperCase();
  const [first = 1] = panel.getConfigValues(`STARTING_WIRELESS_${name}`);
  const last = Number(panel.PDS?.getConfigItemValues(`ENDING_WIRELESS_${name}`) || Infinity);
  const isOnBus = (number: number) =>
    number > last || (concept === 'device_informations' && GYBusService.GYBusNumbers.includes(number));
  return (number) => (number < first ? 'wired' : isOnBus(number) ? 'bus' : undefined);
}

/** Reads the numbers from the panel's definition, where they are a text like "1-16 or any GY address". */
function rangeOf(panel: Panel, concept: ConceptKey): { numbers: number[]; takesBus: boolean } | undefined {
  const text = panel.getFieldMetaProperty(concept, 'number', 'PLACEHOLDER');
  if (text === undefined) return undefined;
  const [numbers, more = ''] = text.split(' or ');
  return { numbers: numberRangeToCSV(numbers), takesBus: more.includes('GY address') };
}

/**
 * Whether the panel has this list, but it was not read. Unlike for an empty list, nobody knows then which numbers are
 * taken.
 */
const isUnread = (panel: Panel, concept: ConceptKey): boolean =>
  pristineOf(panel, concept) === undefined &&
  (concept === 'feature_keys' || panel.PDS?.panel_def?.CONCEPTS[concept] !== undefined);

/** Items with such a number can't be created here. */
const isForeign = (panel: Panel, concept: ConceptKey, number: number): boolean =>
  !handlingOf(panel, concept, { number }).isEditable;

const lowestFree = (mask: readonly number[], used: ReadonlySet<number>) =>
  mask.filter((number) => !used.has(number)).sort((one, other) => one - other)[0] as number | undefined;

/** The numbers of items: which are allowed, which are free, and what they say about an item's connection. */
export const numbering = {
  placeholderToNumberRange(this: Panel, concept: ConceptKey): number[] {
    const { numbers = [], takesBus } = rangeOf(this, concept) ?? {};
    return takesBus ? [...numbers, ...GYBusService.GYBusNumbers] : numbers;
  },
  isValidNumber(this: Panel, concept: ConceptKey, number: string | number): boolean {
    const text = this.getFieldMetaProperty(concept, 'number', 'PLACEHOLDER') ?? '';
    return numberRangeToCSV(text).includes(whole(number));
  },
  getWirelessConceptNumbers(this: Panel, concept: ConceptKey): number[] {
    const fixed = wiresOf(this, concept);
    return this.placeholderToNumberRange(concept).filter((number) => !fixed(number));
  },
  /** How an item is connected, according to its number. */
  wiringOf(this: Panel, concept: ConceptKey, number: unknown): Wiring {
    const fixed = wiresOf(this, concept)(Number(number));
    if (fixed) return fixed;
    // Outputs with such numbers are always wireless, although they have that field.
    const isSaid = ['wireless', 'comm_type'].some((field) => this.getFieldMeta(concept, field));
    return isSaid && concept !== 'output_informations' ? 'either' : 'wireless';
  },

  /** The next free number. Null if the list is full. */
  getNextManUp(this: Panel, concept: ConceptKey, wireless = false): string | null {
    const used = new Set(takenItems(this, concept).map(numberOf));
    const all = wireless ? this.getWirelessConceptNumbers(concept) : this.placeholderToNumberRange(concept);
    const mask = all.filter((number) => !isForeign(this, concept, number));
    const next = lowestFree(mask, used);
    const shared = this.getOverlapMask();
    if (next === undefined || !this.isSharedConcept(concept) || !shared.includes(next))
      return next === undefined ? null : String(next);

    // Three lists share these numbers: one that is used in a list is not free in the others.
    const taken = new Set(this.getUsedOverlapNumbers(shared, PANEL_SHARED_CONCEPTS));
    const common = lowestFree(
      shared.filter((number) => mask.includes(number)),
      taken,
    );
    const last = Math.max(...shared);
    const beyond = lowestFree(
      mask.filter((number) => number > last),
      used,
    );
    const found = common ?? beyond;
    return found === undefined ? null : String(found);
  },

  isSharedConcept(this: Panel, concept: ConceptKey): boolean {
    return !this.isZQ580Family(this.panel_model) && PANEL_SHARED_CONCEPTS.includes(concept);
  },
  getOverlapMask(this: Panel): number[] {
    return numberRangeToCSV(isZNLPlus(this.panel_model) ? '51-54,61-64' : '31-34,41-44');
  },
  getUsedOverlapNumbers(this: Panel, mask: readonly number[], concepts: readonly ConceptKey[]): number[] {
    const numbers = concepts.flatMap((concept) => takenItems(this, concept).map(numberOf));
    return [...new Set(numbers.filter((number) => mask.includes(number)))];
  },

  /**
   * How many more items fit into the list. Undefined as long as a list that this depends on was not read completely.
   */
  itemsAvailable(this: Panel, concept: ConceptKey): number | undefined {
    const range = rangeOf(this, concept);
    if (!range) return 0;
    if (!itemsOf(this, concept) || this.rest[concept]) return undefined;
    const isOurs = (number: number) => !isForeign(this, concept, number);
    let numbers = range.numbers.filter(isOurs);
    let used = takenItems(this, concept).map(numberOf).filter(isOurs);
    const shared = this.isSharedConcept(concept) ? this.getOverlapMask() : [];
    if (numbers.some((number) => shared.includes(number))) {
      const others = PANEL_SHARED_CONCEPTS.filter((one) => one !== concept);
      if (others.some((one) => isUnread(this, one))) return undefined;
      const taken = this.getUsedOverlapNumbers(shared, others);
      numbers = numbers.filter((number) => !taken.includes(number));
    }
    if (concept === 'zone_informations') {
      const counts = (number: number) => ADDABLE_BUS_ZONES.includes(number);
      if (isOnHostBus(this)) [numbers, used] = [numbers.filter(counts), used.filter(counts)];
      // Zones 5 to 20 belong to Z-Wave.
      else if (hasZWaveZones(this.panel_model)) used = used.filter((number) => number <= 4 || number >= 21);
    }
    if (range.takesBus && isUnread(this, 'feature_keys')) return undefined;
    const hasKey = (name: string) => this.feature_keys?.includes(name) === true;
    const onBus = range.takesBus ? GYBusService.getNumDevices(hasKey('door_add_on_a'), hasKey('door_add_on_b')) : 0;
    return Math.max(0, numbers.length + onBus - used.length);
  },

  isVplexNumber(this: Panel, number: string | number): boolean {
    return V_PLEX_NUMBERS.includes(whole(number));
  },
  isVplexZone(this: Panel, number: string | number): boolean {
    const buses = (this.device_informations ?? []).filter(({ tipe }) => tipe === V_PLEX_BUS);
    return buses.some(({ hy_number }) => between(Number(number), Number(hy_number) - 1, Number(hy_number) + 94));
  },

  /** The number with leading zeros, as the panel writes it. */
  padNumber(this: Panel, concept: ConceptKey, number: string | number): string {
    return zpad(String(number), this.getFieldMetaProperty(concept, 'number', 'ZEROPAD') ?? 0);
  },
};
