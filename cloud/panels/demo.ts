/*
 * Generates the programming of demo panels, one concept at a time. The plan of a system and its
 * kind go to the maker of the concept, which returns items for a list or one item for a single
 * record. Details are then laid over the result, which gives the cloud's copy, and the differences
 * at the panel are laid over that. Other entry points give the contents of a factory panel, of one
 * that was never read and of a replacement. Nothing is stored here, so the same world, system and
 * kind give equal contents each time.
 */
import type { PanelEntry } from '@/common/api/systems';
import { pad } from '@/common/lib/numbers';
import { numberRangeToCSV } from '@/common/lib/slots';
import { dealers } from '../world/dealers/dealers';
import { customers } from '../world/people/customers';
import type { World } from '../core/world';
import type { System } from '../world/systems/systems';
import { AREA_BAD_ZONES, AREA_NAMES, FIXED_AREAS } from './concepts/areas';
import { typeFor } from './concepts/communication';
import { OUTSIDE_AREAS, ZONE_TYPES } from './concepts/zones';
import { conceptsOf, type ProgrammedConcept } from './definitions';
import {
  AT_THE_PANEL,
  codeOf,
  type Details,
  detailsOf,
  EVENING,
  HOME_HOURS,
  MORNING,
  OFFICE_HOURS,
  type Plan,
  PLANS,
  SMALL,
  TENANTS,
} from './demo-plans';
import { type Contents, type Item, textOf } from './memory';
import { BUS_ADDRESSES, hasWiredZones, type Kind } from './models';

/** The arming modes in a panel's record, and their values in its programming. */
export const ARM_MODES: Readonly<Record<string, string>> = { AREA: 'N', AP: 'A', HSA: 'H', HA: 'H', HSAWG: 'G' };

const count = (length: number) => Array.from({ length }, (_, place) => place + 1);
/**
 * A text names the numbers themselves, and the range is ignored. A count takes the first numbers
 * of the range: 3 of "1-2, 9-12" gives 1, 2 and 9. If the count is higher than what the range
 * holds, the result is just shorter.
 */
const numbers = (which: number | string, range = '') =>
  typeof which === 'string' ? numberRangeToCSV(which) : numberRangeToCSV(range).slice(0, which);

function planOf(kind: Kind, panelId: number): Plan {
  const plan = { ...SMALL, ...PLANS[panelId] };
  if (kind.family !== 'Com') return plan;
  // Reads the zones from PLANS again, because the merged plan can't tell whether its 8 zones come
  // from SMALL or from the panel's own entry. Without such an entry a communicator gets 4. Its
  // areas are cut to what the kind can have.
  return { ...plan, zones: PLANS[panelId]?.zones ?? 4, devices: 0, areas: Math.min(plan.areas, kind.areas) };
}

/**
 * The form of the result must fit the concept: an array for a list, one item for a single record.
 * Details are merged by item number in the first case and directly in the second.
 */
type Maker = (plan: Plan, kind: Kind, system: System, world: World) => Item[] | Item;

/**
 * Deals the zones out to the areas in turn: with 2 areas, zone 5 goes to area (4 % 2) + 1 = 1.
 * Types in OUTSIDE_AREAS get "--" instead.
 */
const zones: Maker = (plan, kind) => {
  // Undefined, and not an empty list, if the kind has no wired zones: then each zone counts as
  // wireless. An empty list means that none is.
  const wireless = hasWiredZones(kind) ? numbers(plan.wirelessZones ?? '') : undefined;
  const smoke = numbers(plan.smoke ?? '');
  return numbers(plan.zones, kind.zones).map((number) => {
    const tipe = smoke.includes(number) ? 'FI' : number === 1 ? 'EX' : 'NT';
    // The label is only the name of the type. The other properties are fields of a zone and are
    // copied into the item.
    const { label: _, ...messages } = ZONE_TYPES[tipe];
    const isWireless = !wireless || wireless.includes(number);
    // Eight digits, as the field demands: zone 3 gets 02000003, and a smoke detector with number 6
    // gets 06000006. A wired zone has an empty one.
    const serial = isWireless ? `${smoke.includes(number) ? '06' : '02'}00${pad(number, 4)}` : '';
    return {
      number: pad(number, 3),
      name: `ZONE ${number}`,
      tipe,
      area_list: OUTSIDE_AREAS.includes(tipe) ? '--' : pad(((number - 1) % plan.areas) + 1, 2),
      wireless: isWireless ? 'Y' : 'N',
      // Zones on a door bus have a serial number, although they are not wireless.
      serial_no: number >= 800 ? `A${pad(number, 7)}` : serial,
      ...messages,
    };
  });
};

const areas: Maker = (plan, kind, { panels, known }) => {
  const mode = ARM_MODES[known.arming] ?? 'N';
  // Modes with fixed areas decide both the count and the names, whatever the plan says. The fixed
  // properties are spread last, so they replace "AREA 1" and so on; in other modes `fixed` is
  // false and adds nothing.
  return count(FIXED_AREAS[mode] ?? plan.areas).map((place) => {
    const number = pad(place, 2) as keyof typeof AREA_NAMES;
    const fixed = mode in FIXED_AREAS && { name: AREA_NAMES[number], bad_zn: AREA_BAD_ZONES[number] };
    const account = kind.family === 'ZQ' && { acct_num: textOf(panels[0].account_number) };
    return { number, name: `AREA ${place}`, ...account, ...fixed };
  });
};

/**
 * The cards are numbered without gaps: tenant 1 has 131001 and tenant 3000 has 134000. From tenant
 * 3001 on the field is absent, not empty.
 */
const tenant = (number: number): Item => ({
  name: `TENANT ${pad(number, 4)}`,
  ...(number <= TENANTS.cards && { credential_id: String(TENANTS.firstCard + number - 1) }),
});

/**
 * With three or more profiles, users 1 to 3 get profiles 1 to 3, and user 4 starts again at 1.
 * Outside the ZQ family there are levels instead, and only the first user has 9. The tenant's
 * fields come last because they replace the name.
 */
const users: Maker = (plan, kind, { id }) =>
  count(plan.users).map((number) => ({
    number: pad(number, 4),
    name: `USER ${number}`,
    code: codeOf(number, plan.users),
    user_pin: String(9000 + number),
    ...(kind.family === 'ZQ'
      ? { profile1: pad(((number - 1) % Math.min(plan.profiles, 3)) + 1, 3) }
      : { user_level: number === 1 ? '9' : '6' }),
    ...(id === TENANTS.panel && tenant(number)),
  }));

const devices: Maker = (plan, kind) => {
  const keypadBus = numberRangeToCSV(kind.devices ?? '');
  // The fixed list mixes keypad and door bus addresses, which a plain count would reach only after
  // the whole keypad bus was full.
  const addresses = plan.devices === 9 ? [1, 2, 3, 4, 5, 6, 501, 505, 801] : [...keypadBus, ...BUS_ADDRESSES];
  return addresses.slice(0, plan.devices).map((number) => ({
    number: pad(number, 2),
    name: `DEVICE ${number}`,
    ...(kind.family === 'ZQ' ? { tipe: number === 1 ? '3' : '1' } : { wireless: 'N' }),
    ...(number > 500 && { disp_areas: '' }),
  }));
};

/**
 * The first path is the primary one, all others are backups. With a cellular backup only path 2 is
 * "L", so three paths give N, L, N; for a purely cellular panel all are "L".
 */
function pathsOf({ comm_type }: PanelEntry, length?: number): Item[] {
  const hasBackup = comm_type === 'persistent_w_cell_backup';
  return count(length ?? (hasBackup ? 2 : 1)).map((number) => ({
    number: pad(number, 2),
    path_type: number === 1 ? 'P' : 'B',
    comm_type: comm_type === 'cell' || (hasBackup && number === 2) ? 'L' : 'N',
  }));
}

function communicationOf(kind: Kind, { comm_type }: PanelEntry): Item {
  // Follows the record if the kind can do so, and otherwise takes the other way. A cellular record
  // on a kind without a CELL type is programmed for the network, and a network record on a kind
  // without a NET type for cellular.
  const isCell = comm_type === 'cell' ? !!typeFor(kind, 'CELL') : !typeFor(kind, 'NET');
  return {
    com_type: typeFor(kind, isCell ? 'CELL' : 'NET'),
    back_cell: comm_type === 'persistent_w_cell_backup' ? 'Y' : 'N',
    ...(isCell ? { chkin_min: '000', fail_time: '000' } : { chkin_min: '200', fail_time: '240' }),
  };
}

/** The programming with which a panel reports as its record says. */
export const reportingOf = (kind: Kind, panel: PanelEntry): readonly (readonly [ProgrammedConcept, Item])[] =>
  kind.family === 'ZQ'
    ? pathsOf(panel).map((path) => ['communication_paths', path])
    : [['communication', communicationOf(kind, panel)]];

/**
 * Shares pathsOf with reportingOf, so that the programming agrees with what the panel's record
 * says. Only a length in the plan makes it differ.
 */
const paths: Maker = (plan, _kind, { panels: [panel] }) =>
  pathsOf(panel, plan.paths).map((path, place) => ({
    ...path,
    acct_num: textOf(panel.account_number),
    rec_ip: `203.0.113.${10 + place}`,
  }));

const communication: Maker = (_plan, kind, { panels: [panel] }) => ({
  acct_num: textOf(panel.account_number),
  ...communicationOf(kind, panel),
  rec_ip: '203.0.113.10',
  rec2_ip: '203.0.113.11',
});

/**
 * In the ZN family the house code comes from the id and lies between 1 and 50: 5013 % 50 + 1 gives
 * "014". Other families have "000".
 */
const systemOptions: Maker = (_plan, kind, { id, known, postal_code }) => {
  // Needs five letters or digits at the very start: "12345-6789" gives "12345". A postal code with
  // a space among its first five characters gives nothing, and then the weather field is left out.
  const weather = postal_code?.match(/^\w{5}/)?.[0];
  return {
    arm_mode: ARM_MODES[known.arming] ?? 'N',
    house_code: pad(kind.family === 'ZN' ? (id % 50) + 1 : 0, 3),
    ...(weather && (kind.international ? { weather_in: weather } : { weather })),
  };
};

const remoteOptions: Maker = (_plan, kind, system, world) => {
  const [panel] = system.panels;
  const usesAppKey = panel.comm_type?.startsWith('persistent') || kind.is('ZNLN', 'ZNLW', 'ZNLP');
  // The dealer is found through the customer. If either is missing, the key becomes an empty text
  // below, as it does for panels that don't use one.
  const dealer = world.of(dealers).get(world.of(customers).get(system.customer_id)?.dealer_id);
  return { crypt_key: panel.remote_key ?? '', app_key: (usesAppKey && dealer?.app_key) || '' };
};

const profiles: Maker = (plan) => {
  // One array is shared by both fields of all profiles, so changing it in place for one profile
  // would change it for each.
  const all = count(plan.areas);
  return count(plan.profiles).map((number) => ({
    number: pad(number, 3),
    name: `PROFILE ${number}`,
    accessible_areas: all,
    armable_areas: all,
    accessible_schedules: [1],
    arm: true,
    disarm: true,
    door_accss: true,
    zone_stat: true,
    systm_stat: true,
    ...(number === 1 && { user_codes: true, profiles: true, scheds: true, bypass: true, outputs_on: true }),
  }));
};

const timeSchedules: Maker = (plan) =>
  count(plan.schedules).map((number) => ({
    number: pad(number, 3),
    name: `SCHEDULE ${number}`,
    ...OFFICE_HOURS,
    // The first area of the lodge has as many schedules as an area can have.
    area_ids: plan.schedules === 10 ? [number <= 8 ? 1 : 2] : [((number - 1) % plan.areas) + 1],
  }));

/**
 * Makes a maker for lists whose items differ only by number. With an empty name the items get no
 * name field, and without a count in the plan the list is empty.
 */
const listed =
  (name: string, width: number, howMany: (plan: Plan) => number | undefined, more: Item = {}): Maker =>
  (plan) =>
    count(howMany(plan) ?? 0).map((number) => ({
      number: pad(number, width),
      ...(name && { name: `${name} ${number}` }),
      ...more,
    }));

/**
 * A concept without a maker starts as an empty list or record and gets its contents from the
 * details alone, as the Z-Wave devices do.
 */
const MAKERS: Readonly<Partial<Record<ProgrammedConcept, Maker>>> = {
  communication,
  communication_paths: paths,
  remote_options: remoteOptions,
  system_options: systemOptions,
  area_informations: areas,
  zone_informations: zones,
  device_informations: devices,
  user_codes: users,
  profiles,
  time_schedules: timeSchedules,
  output_informations: (plan, kind) =>
    numbers(plan.outputs, kind.outputs).map((number) => ({
      number: pad(number, 3),
      name: `OUTPUT ${number}`,
      ...(number > kind.wiredOutputs && { wireless: 'Y', serial_num: `1520${pad(number, 4)}` }),
    })),
  // The number comes from the kind's range, but the user from the place in the list: if the range
  // began at 31, keyfob "031" would belong to user "00001".
  keyfobs: (plan, kind) =>
    numbers(plan.keyfobs ?? 0, kind.keyfobs).map((number, place) => ({
      number: pad(number, 3),
      user_num: pad(place + 1, 5),
      kf_serial: `0500${pad(number, 4)}`,
      action_b1: '01',
      areas_b1: '1',
      action_b4: '02',
      areas_b4: '1',
    })),
  schedules: () => [{ number: '1', ...HOME_HOURS }],
  favorites: listed('FAVORITE', 3, (plan) => plan.favorites),
  favorite_schedules: listed('', 1, (plan) => plan.favoriteSchedules, MORNING),
  output_schedules: listed('', 1, (plan) => plan.outputSchedules, EVENING),
  card_formats: () => [{ number: '1', name: 'STANDARD 26' }],
};

/**
 * Lays details over generated contents without changing them. In a single record the fields are
 * simply replaced; null removes something only in lists.
 */
function detailed(contents: Item[] | Item, details: Details[ProgrammedConcept], width: number): Item[] | Item {
  if (!details) return contents;
  if (!Array.isArray(contents)) return { ...contents, ...details };
  // Keyed by the plain number, because items hold padded texts such as "005" while details are
  // keyed by 5. An item that is already there keeps its own text, and only a new one is padded to
  // `width`.
  const items = new Map(contents.map((item) => [Number(item.number), item]));
  for (const [number, fields] of Object.entries(details)) {
    if (fields === null) items.delete(Number(number));
    else items.set(Number(number), { number: pad(number, width), ...items.get(Number(number)), ...(fields as Item) });
  }
  // New items stand at the end of the map, so without sorting a number added in the middle would
  // come last.
  return [...items.values()].sort((one, other) => Number(one.number) - Number(other.number));
}

/** The programming of a panel that comes from the factory. */
export function factoryContents(kind: Kind, name: ProgrammedConcept): Contents {
  // Single records give an empty object, and so does a concept that the kind doesn't have.
  if (!conceptsOf(kind)[name]?.list) return {};
  return name === 'schedules' ? [{ number: '1' }] : [];
}

/**
 * The cloud's copy of a panel that was never read: the lists of a new panel, and of the single records only the arming
 * mode.
 */
export function unreadContents(kind: Kind, name: ProgrammedConcept): Contents {
  const concept = conceptsOf(kind)[name];
  if (concept?.list) return factoryContents(kind, name);
  if (name !== 'system_options' || !concept) return undefined;
  // All fields are present but null, which marks them as unknown. The arming mode must come last
  // to replace its own null.
  return { ...Object.fromEntries(Object.keys(concept.fields).map((key) => [key, null])), arm_mode: 'N' };
}

/** The programming of a demo panel at the start: it follows general rules, except for some details. */
export function demoContents(
  world: World,
  system: System,
  kind: Kind,
  name: ProgrammedConcept,
  which: 'panel' | 'copy',
): Contents {
  const concept = conceptsOf(kind)[name];
  if (!concept) return undefined;
  const made = MAKERS[name]?.(planOf(kind, system.id), kind, system, world) ?? (concept.list ? [] : {});
  // The padding comes from the number field of the concept, so added items look like generated
  // ones. Single records have no use for it.
  const width = concept.fields.number?.DISPLAY.ZEROPAD ?? 0;
  const contents = detailed(made, detailsOf(system.id, world.start)[name], width);
  // The copy ends with the details, and the panel gets one more layer. In 5013, zone 2 is "KITCHEN
  // DOOR" in the copy and "BACK DOOR" at the panel, and in 5016 zone 4 is missing only at the
  // panel.
  return which === 'copy' ? contents : detailed(contents, AT_THE_PANEL[system.id]?.[name], width);
}

/**
 * The programming of a panel that replaces another one. It is small, however much the old panel had, and its users have
 * other names and codes.
 */
export function newContents(world: World, system: System, kind: Kind, name: ProgrammedConcept): Contents {
  const panel = { ...system.panels[0], account_number: 12_345, remote_key: '' };
  // No plan or details exist for id 0, so the panel gets the SMALL plan. The arming mode is set to
  // AREA, which avoids the fixed areas of other modes. The given system is copied and stays as it
  // is.
  const blank = { ...system, id: 0, panels: [panel], known: { ...system.known, arming: 'AREA' } };
  const contents = demoContents(world, blank, kind, name, 'panel');
  if (name !== 'user_codes' || !Array.isArray(contents)) return contents;
  // With the 4 users of SMALL the codes are 6001 to 6004. Generated codes of an old panel lie
  // between 1001 and 2000 or above 700000, so none of those would still work by coincidence.
  return contents.map((user, place) => ({
    ...user,
    name: `NEW USER ${place + 1}`,
    code: String(6001 + place),
    user_pin: String(8001 + place),
  }));
}
