import type { ConceptKey } from '@/common/config/panel-concepts';
import { GYBusService } from '@/common/lib/bus-addresses';
import { sameId } from '@/common/lib/model';
import { toRaw } from 'vue';
import type { Choices } from './form/entity';
import type { Panel } from './panel';
import type { Item } from './types';

// How zones, outputs and devices are connected, by the fields that say so. What an item's number says:
// `panel.wiringOf`.

const DEVICES = 'device_informations';
/** The field that holds an item's serial number, for each concept. */
const SERIALS: Partial<Record<ConceptKey, string>> = {
  zone_informations: 'serial_no',
  output_informations: 'serial_num',
  [DEVICES]: 'serial_num',
};

const BY_WIRE = 'K';
const BY_RADIO = 'W';
const BY_NETWORK = 'N';

/** Whether the item reports by radio. It then has a serial number. */
export function isWireless(panel: Panel, concept: ConceptKey, item: Item): boolean {
  const { network, comm_type, wireless, number } = item;
  if (network === 'Y') return false;
  if (comm_type !== undefined) return comm_type === BY_RADIO;
  return wireless === undefined ? panel.wiringOf(concept, number) === 'wireless' : wireless === 'Y';
}

// Devices of large panels: which types they can have, and how they can be connected. A value that is not possible is
// replaced by the first one that is.

const DOOR = '1';
const FIRE = '2';
const KEYPAD = '3';
const ZONE_EXPANDER = '4';
const V_PLEX = '6';

function typesAt(panel: Panel, number: string | number): string[] {
  if (panel.wiringOf(DEVICES, number) !== 'bus') return [KEYPAD, DOOR, FIRE, ZONE_EXPANDER];
  if (!panel.isVplexNumber(number)) return [ZONE_EXPANDER, DOOR];
  const numbers = panel.placeholderToNumberRange(DEVICES);
  const hasDoorBus = GYBusService.GYBusNumbers.some((one) => numbers.includes(one) && !panel.isVplexNumber(one));
  return hasDoorBus ? [DOOR, ZONE_EXPANDER, V_PLEX] : [V_PLEX];
}

function waysTo(panel: Panel, { number, tipe }: Item): string[] {
  const wiring = panel.wiringOf(DEVICES, number);
  if (wiring === 'wired') return [BY_WIRE];
  if (wiring === 'bus') return tipe === ZONE_EXPANDER ? [BY_NETWORK] : [BY_WIRE, BY_NETWORK];
  return tipe === ZONE_EXPANDER ? [BY_WIRE, BY_NETWORK] : [BY_WIRE, BY_RADIO, BY_NETWORK];
}

/** Only the codes that the firmware knows. */
function known(panel: Panel, field: string, codes: readonly string[]): string[] {
  const values = Object.values(panel.getFieldMeta(DEVICES, field)?.VALUES ?? {});
  return codes.filter((code) => values.includes(code));
}
const typesOf = (panel: Panel, { number }: Item) => known(panel, 'tipe', typesAt(panel, number!));
function waysOf(panel: Panel, device: Item): string[] {
  if (device.tipe === V_PLEX) return [];
  const ways = known(panel, 'comm_type', waysTo(panel, device));
  return ways.length ? ways : [BY_WIRE];
}

// Switches of small panels

const WIFI = '1';

/** Whether the switch can't be turned on, because of another switch of the device or because of another device. */
function isExcluded(panel: Panel, field: string, { door, wireless, network, number }: Item): boolean {
  if (field !== 'network') return network === 'Y';
  const isByRadio = wireless === 'Y' && panel.getFieldMeta(DEVICES, 'wireless') !== undefined;
  // Over Wi-Fi a panel can have only one network device.
  const devices = panel.communication?.com_type === WIFI ? (panel.device_informations ?? []) : [];
  return door === 'Y' || isByRadio || devices.some((one) => one.network === 'Y' && !sameId(one.number, number));
}

/** Whether the item's "wireless" switch agrees with its number. */
function isRight(panel: Panel, concept: ConceptKey, { wireless, number }: Item): boolean {
  const wiring = panel.wiringOf(concept, number);
  return wiring === 'either' || (wireless === 'Y') === (wiring === 'wireless');
}

// What can be entered

/** How a field differs from what the panel's definition says. */
export interface Limits {
  /** The field is not shown. */
  readonly isAbsent?: boolean;
  readonly choices?: Choices;
  readonly isLocked?: boolean;
  /** Shown in place of a stored value that is not possible. */
  readonly value?: string;
}

function choose(labels: Readonly<Record<string, unknown>>, codes: readonly string[], stored: unknown): Limits {
  const choices = Object.entries(labels).filter((one): one is [string, string] => codes.includes(one[1] as string));
  // A stored type that can't be chosen is kept: panels report some. Only a keypad is replaced, as none can be on a bus.
  const isWrong = !codes.includes(stored as string) && (codes.length === 1 || !stored || stored === KEYPAD);
  return {
    choices: Object.fromEntries(choices),
    isLocked: codes.length === 1,
    ...(isWrong && { value: codes[0] }),
  };
}

function limitsOfDevice(panel: Panel, field: string, device: Item): Limits {
  const { tipe, comm_type, network, number } = device;
  const wiring = panel.wiringOf(DEVICES, number);
  switch (field) {
    case 'tipe':
      return choose(panel.getFieldMeta(DEVICES, field)?.VALUES ?? {}, typesOf(panel, device), tipe);
    case 'comm_type': {
      const labels = { [wiring === 'bus' ? 'GY Bus' : 'Keypad Bus']: BY_WIRE, Wireless: BY_RADIO, Network: BY_NETWORK };
      return tipe === V_PLEX ? { isAbsent: true } : choose(labels, waysOf(panel, device), comm_type);
    }
    case 'serial_num':
      return { isAbsent: network === 'Y' };
    case 'door':
    case 'wireless':
    case 'network':
      // Only the main keypad is wired, and it has no such switches. A switch that is on can always be turned off.
      if (wiring === 'wired') return { isAbsent: true };
      return { isLocked: device[field] !== 'Y' && isExcluded(panel, field, device) };
    default:
      return {};
  }
}

/** What can be entered into one of the fields that say how an item is connected. */
export function limitsOf(panel: Panel, concept: ConceptKey, field: string, item: Item): Limits {
  if (concept === DEVICES) return limitsOfDevice(panel, field, item);
  if (field !== 'wireless' || !(concept in SERIALS)) return {};
  // Locked if the number decides, unless the stored value contradicts the number and has to be corrected.
  return { isLocked: panel.wiringOf(concept, item.number) !== 'either' && isRight(panel, concept, item) };
}

// What follows from a number, a type or a switch

/** The fields that say how an item is connected, with possible values only. */
function connected(panel: Panel, concept: ConceptKey, item: Item): Item {
  const { comm_type, private_door, wireless, door, network } = item;
  if (comm_type === undefined) {
    const wiring = panel.wiringOf(concept, item.number);
    const isMainKeypad = concept === DEVICES && wiring === 'wired';
    return {
      wireless: isRight(panel, concept, item) ? wireless : wiring === 'wireless' ? 'Y' : 'N',
      door: isMainKeypad ? 'N' : door,
      network: isMainKeypad ? 'N' : network,
    };
  }
  const types = typesOf(panel, item);
  const tipe = !item.isNew || types.includes(item.tipe as string) ? item.tipe : (types[0] ?? item.tipe);
  const ways = waysOf(panel, { ...item, tipe });
  return {
    tipe,
    comm_type: ways.includes(comm_type as string) ? comm_type : (ways[0] ?? BY_WIRE),
    private_door: tipe === DOOR ? private_door : 'N',
  };
}

/** Writes only the fields that the item has. These depend on the panel's model. */
function write(item: Item, values: Item): void {
  for (const [field, value] of Object.entries(values)) if (field in item && item[field] !== value) item[field] = value;
}

/** Sets how a new item is connected: as its number allows, and wireless if that is possible and wanted. */
export function beginConnected(panel: Panel, concept: ConceptKey, item: Item, wireless: boolean): void {
  if (concept in SERIALS) write(item, connected(panel, concept, wireless ? { ...item, wireless: 'Y' } : item));
}

/** The fields that say how an item is connected, and its serial number. */
export function connectingFields(concept: ConceptKey): string[] {
  if (!(concept in SERIALS)) return [];
  const ofDevices = concept === DEVICES ? ['tipe', 'comm_type', 'private_door', 'door', 'network'] : [];
  return ['number', 'wireless', ...ofDevices, SERIALS[concept]!];
}

/** The fields that can follow from a change of this one. */
export function followingFields(concept: ConceptKey, field: string): string[] {
  const serial = SERIALS[concept];
  if (!serial || field === serial || !connectingFields(concept).includes(field)) return [];
  return field === 'tipe' ? ['comm_type', 'private_door', serial] : [serial];
}

/**
 * Items as they were before the user began to change their number. The numbers that appear while the user is typing
 * ("1" before "12") must not change the item.
 */
const chosen = new WeakMap<Item, Item>();
let isFollowing = false;

/**
 * To be called after the user has changed a field. Adapts the other fields, and clears the serial number if the item is
 * now connected in another way.
 */
export function followConnection(panel: Panel, concept: ConceptKey, item: Item, field: string, before: unknown): void {
  if (isFollowing || !connectingFields(concept).includes(field)) return;
  const own = toRaw(item);
  const serial = SERIALS[concept]!;
  const isNumber = field === 'number';
  const was = (isNumber && chosen.get(own)) || { ...own, [field]: before };
  if (isNumber) chosen.set(own, was);
  else chosen.delete(own);
  const isHalf = isNumber && !panel.placeholderToNumberRange(concept).includes(Number(item.number));
  if (isHalf || field === serial) return;

  const now = isNumber ? { ...was, number: item.number } : own;
  const follows = connected(panel, concept, now);
  const kindOf = (one: Item) => `${isWireless(panel, concept, one)} ${panel.wiringOf(concept, one.number) === 'bus'}`;
  const isSame = kindOf(was) === kindOf({ ...now, ...follows });
  isFollowing = true;
  try {
    write(item, { ...follows, [serial]: isSame ? now[serial] : '' });
  } finally {
    isFollowing = false;
  }
}
