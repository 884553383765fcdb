import { type ConceptKey, PANEL_SHARED_CONCEPTS } from '@/common/config/panel-concepts';
import { type ByModel, hasZWaveZones, isZNLPlus } from '@/common/config/panel-models';
import { zpad } from '@/common/filters/numbers';
import { between } from '@/common/lib/numbers';
import { numberRangeToCSV } from '@/common/lib/slots';
import { GYBusService } from '@/common/lib/bus-addresses';
import { itemsOf, takenItems } from './concepts';
import { PanelCapabilitiesService } from './gates';
import type { Panel } from './panel';
import type { Item } from './types';

const V_PLEX_BUS = '6';
const V_PLEX_NUMBERS = [501, 601, 701, 801, 901];
const numberOf = ({ number }: Item) => Number(number);
const whole = (number: unknown) => parseInt(String(number), 10);

/** Outputs up to this number have wires. */
const WIRED: Readonly<Record<string, number>> = {
  SkyvaneV: 2,
  Twinvane: 2,
  NetvaneV: 2,
  NetvaneQ: 2,
  ZN40: 4,
  ZN40L: 4,
  ZN20: 4,
  ZN20L: 4,
  ZQ580: 6,
  ZQ380: 6,
  ZQ180: 6,
} satisfies ByModel<number>;

/** A communicator on the keypad bus of another maker's panel has no zones of its own but these. */
const BUS_ZONES = [201, 202, 203];
const LAST_OF_HOST = 200;
const busOf = (panel: Panel) => panel.system_options?.kpad_input;
function isOnBus(panel: Panel): boolean {
  const { panel_model: model, panel_version: version } = panel;
  const { supportsECPZones, supportsDSCZones } = PanelCapabilitiesService;
  const bus = busOf(panel);
  return (bus === 'E' && supportsECPZones(model, version)) || (bus === 'D' && supportsDSCZones(model, version));
}

/** "1-16 or any GY address" */
function rangeOf(panel: Panel, concept: ConceptKey): { numbers: number[]; takesBus: boolean } | undefined {
  const text = panel.getFieldMetaProperty(concept, 'number', 'PLACEHOLDER');
  if (text === undefined) return undefined;
  const [numbers, more = ''] = text.split(' or ');
  return { numbers: numberRangeToCSV(numbers), takesBus: more.includes('GY address') };
}

const lowestFree = (mask: readonly number[], used: ReadonlySet<number>) =>
  mask.filter((number) => !used.has(number)).sort((one, other) => one - other)[0] as number | undefined;

/** Which numbers the items of a list may have, which are free, and what a number says of its item. */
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
    const name = concept.toUpperCase();
    const first = this.getConfigValues(`STARTING_WIRELESS_${name}`)[0] || 1;
    const last = Number(this.PDS?.getConfigItemValues(`ENDING_WIRELESS_${name}`) || Infinity);
    const isBus = (number: number) =>
      concept === 'device_informations' &&
      this.isZQ580Family(this.panel_model) &&
      GYBusService.GYBusNumbers.includes(number);
    return this.placeholderToNumberRange(concept).filter((number) => between(number, first, last) && !isBus(number));
  },

  /** The next free number; null when the list is full. */
  getNextManUp(this: Panel, concept: ConceptKey, wireless = false): string | null {
    const own = takenItems(this, concept).map(numberOf);
    const isHosted = concept === 'zone_informations' && ['E', 'D'].includes(String(busOf(this)));
    const used = new Set(isHosted ? own.filter((number) => number > LAST_OF_HOST) : own);
    const all = wireless ? this.getWirelessConceptNumbers(concept) : this.placeholderToNumberRange(concept);
    const mask = isHosted ? all.filter((number) => number > LAST_OF_HOST) : all;
    const next = lowestFree(mask, used);
    const shared = this.getOverlapMask();
    if (next === undefined || !this.isSharedConcept(concept) || !shared.includes(next))
      return next === undefined ? null : String(next);

    // One of the numbers that three lists draw from: what one has taken, the others lack.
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

  /** How many more items the list takes; nothing for one that was not read to its end. */
  itemsAvailable(this: Panel, concept: ConceptKey): number | undefined {
    const range = rangeOf(this, concept);
    if (!range) return 0;
    if (!itemsOf(this, concept) || this.rest[concept]) return undefined;
    let { numbers } = range;
    let used = takenItems(this, concept).map(numberOf);
    if (this.isSharedConcept(concept)) {
      const others = PANEL_SHARED_CONCEPTS.filter((one) => one !== concept);
      const taken = this.getUsedOverlapNumbers(this.getOverlapMask(), others);
      numbers = numbers.filter((number) => !taken.includes(number));
    }
    if (concept === 'zone_informations') {
      const counts = (number: number) => BUS_ZONES.includes(number);
      if (isOnBus(this)) [numbers, used] = [numbers.filter(counts), used.filter(counts)];
      // The zones between belong to Z-Wave.
      else if (hasZWaveZones(this.panel_model)) used = used.filter((number) => number <= 4 || number >= 21);
    }
    const hasKey = (name: string) => this.feature_keys?.includes(name) === true;
    const onBus = range.takesBus ? GYBusService.getNumDevices(hasKey('door_add_on_a'), hasKey('door_add_on_b')) : 0;
    return numbers.length + onBus - used.length;
  },
  updateItemsAvailable(this: Panel, concept: ConceptKey): void {
    for (const one of this.isSharedConcept(concept) ? PANEL_SHARED_CONCEPTS : [concept]) {
      this.initializeSessionData(one);
      this.session.CONCEPTS![one]!.itemsAvailable = this.itemsAvailable(one);
    }
  },

  isVplexNumber(this: Panel, number: string | number): boolean {
    return V_PLEX_NUMBERS.includes(whole(number));
  },
  isVplexZone(this: Panel, number: string | number): boolean {
    const buses = (this.device_informations ?? []).filter(({ tipe }) => tipe === V_PLEX_BUS);
    return buses.some(({ hy_number }) => between(Number(number), Number(hy_number) - 1, Number(hy_number) + 94));
  },
  keypadOrGYBus(this: Panel, number: string | number): 'Keypad Bus' | 'GY Bus' | undefined {
    const address = whole(number);
    if (between(address, 0, 16)) return 'Keypad Bus';
    return GYBusService.GYBusNumbers.includes(address) ? 'GY Bus' : undefined;
  },
  isWiredOutput(this: Panel, number: string | number): boolean {
    return Number(number) <= (WIRED[this.panel_model ?? ''] ?? -Infinity);
  },

  /** With the zeros that the panel writes. */
  padNumber(this: Panel, concept: ConceptKey, number: string | number): string {
    return zpad(String(number), this.getFieldMetaProperty(concept, 'number', 'ZEROPAD') ?? 0);
  },
};
