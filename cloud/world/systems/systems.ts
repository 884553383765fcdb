import { MINUTE, HOUR, DAY } from '@/common/lib/time-spans';
import type { ControlSystem, PanelEntry, TrackedOutput } from '@/common/api/systems';
import {
  type ByModel,
  getHardwareFamilyFromHardwareModel,
  isOldZQ,
  isSetUpBySim,
  isVideoOnly,
  isZQ580Family,
  modelsThat,
  PANEL_MODELS,
} from '@/common/config/panel-models';
import { programmingType } from '@/common/systems/programming-types';
import { Table, type World } from '../../core/world';
import { ageByRule, systemsByRule } from '../people/by-rule';
import { customers } from '../people/customers';
import { TENANTS } from '../../panels/demo-plans';
import { type Build, buildOf, BUILDS, install, NEWEST_BUILD } from './firmware';
import { type Position, spotIn } from '../places/places';
import { noServices, servicesOf } from './services';
import { SHOWCASE, type Special } from './showcase';
import { carrierOf, simOf } from '../sims/sim-numbers';

/** The state of a panel: whether it gets programming at once, has ever connected, and answers. */
export type PanelState = 'online' | 'silent' | 'offline' | 'new' | 'pre-programmed';

type PersonField = `${'primary_installer' | 'sales_person'}_${'first_name' | 'last_name' | 'email_address'}`;

/** A control system. Its panel has the same id. */
export interface System extends Omit<ControlSystem, PersonField> {
  id: number;
  name: string;
  created_at: string;
  /** At most one. */
  panels: PanelEntry[];
  /** What the cloud stores of a system besides the record that it answers. */
  readonly known: {
    position: Position | null;
    /** The panel is online, but doesn't answer. */
    isSilent: boolean;
    isInAlarm: boolean;
    /** The arming mode, even if the panel has not reported it yet. */
    arming: string;
    /** The zones of sensor-activity reports. */
    zones: { readonly id: number; readonly number: number }[];
    /** The doors of door control, by number. */
    doors: number[];
  };
}

/** Every model that a system may have. */
export const MODELS: readonly string[] = modelsThat((model) => PANEL_MODELS[model].line !== 'rare');
export const familyOf = (model: string) => getHardwareFamilyFromHardwareModel(model) || 'ZN20';

/** The type of its programming, which is the same for all large panels. */
const programmingTypeOf = (model: string) => (isZQ580Family(model) ? 'ZQ580' : model);

export const isCellular = ({ comm_type }: PanelEntry) =>
  comm_type === 'cell' || comm_type === 'persistent_w_cell_backup';

/** Whether the serial number belongs to another panel. If there was none before, it is the same panel. */
export const isOtherPanel = (before: unknown, after: unknown): boolean =>
  Boolean(before && after) && String(after).toUpperCase() !== before;

export function stateOf(system: System): PanelState {
  const isKnown = system.panels[0]?.arming_system;
  if (!system.panels[0]?.online) return isKnown ? 'offline' : 'pre-programmed';
  if (!isKnown) return 'new';
  return system.known.isSilent ? 'silent' : 'online';
}

/** The fields for the last command in a panel's record. */
export const lastCommand = (last_command: string, last_command_status: string, at: number) => ({
  last_command,
  last_command_status,
  last_command_at: new Date(at).toISOString(),
});

/** When the panel was last heard of. If it is connected, it checks in every few minutes. */
export function lastHold(system: System, now: number): string | null {
  const [panel] = system.panels;
  if (stateOf(system) !== 'online') return panel?.last_hold_at ?? null;
  return new Date(now - ((system.id % 5) + 1) * MINUTE).toISOString();
}

/**
 * The firmware that a panel reports when it connects. Before that, its record contains the build for which it was
 * prepared, or the oldest one that such a panel can have.
 */
function buildIn({ hardware_model: model, software_version: version, software_version_modifier }: PanelEntry): Build {
  const isGuess = programmingType(model ?? '')?.oldest === Number(version);
  return (!isGuess && buildOf(`${version}${software_version_modifier ?? ''}`)) || NEWEST_BUILD;
}

/** Sets the state of a panel, and all fields of its record that depend on it. */
export function setState(world: World, system: System, state: PanelState): void {
  const [panel] = system.panels;
  if (!panel) return;
  panel.online = state !== 'offline' && state !== 'pre-programmed';
  system.known.isSilent = state === 'silent';
  if (state === 'new' || state === 'pre-programmed') {
    Object.assign(panel, { arming_system: null, software_date: null, last_connected_at: null, last_hold_at: null });
  } else if (!panel.arming_system) {
    panel.arming_system = system.known.arming;
    if (!isOldZQ(panel.hardware_model)) install(panel, buildIn(panel));
    panel.last_connected_at = panel.last_hold_at = new Date(world.clock.now()).toISOString();
  }
}

/** A panel with empty fields. */
export const blankPanel = (): PanelEntry => ({
  id: null,
  name: null,
  comm_type: null,
  comm_address: null,
  account_prefix: null,
  account_number: null,
  remote_key: '',
  serial_number: null,
  sim_identifier: null,
  country_code: '',
  hardware_model: null,
  hardware_model_name: null,
  hardware_family: null,
  arming_system: null,
  software_version: null,
  software_version_modifier: null,
  software_date: null,
  online: true,
  device_informations: [],
  sensor_activity_zones: [],
  tracked_outputs: [],
  sim: null,
  connection_status: 'disconnected',
  last_connected_at: null,
  last_disconnected_at: null,
  last_hold_at: null,
  last_alarm_at: null,
  last_command: null,
  last_command_status: null,
  last_command_at: null,
  cell_modem_model: null,
  cell_modem_firmware: null,
});

export const blankSystem = (customerId: number): Omit<System, 'id' | 'name' | 'created_at'> => ({
  customer_id: customerId,
  address_1: null,
  address_2: null,
  city: null,
  state: null,
  postal_code: null,
  country: null,
  billing_information: null,
  installation_type: null,
  installed_at: null,
  primary_installer_id: null,
  sales_person_id: null,
  panels: [blankPanel()],
  services_manager: noServices(),
  known: { position: null, isSilent: false, isInAlarm: false, arming: 'AREA', zones: [], doors: [] },
});

const FIRST_OUTPUTS: Readonly<Record<string, readonly number[]>> = {
  ZNLP: [51, 52],
  ZNL: [31, 32],
  MicroSkyvane: [],
  'Video Only': [],
} satisfies ByModel<readonly number[]>;
const OUTPUT_NAMES: Readonly<Record<number, readonly string[]>> = { 5013: ['SIREN', 'PORCH LIGHT'] };

const firstOutputs = (world: World, id: number, model: string): TrackedOutput[] =>
  (FIRST_OUTPUTS[model] ?? [1, 2]).map((number, place) => ({
    id: world.serial(),
    number,
    name: OUTPUT_NAMES[id]?.[place] ?? `OUTPUT ${number}`,
  }));

interface Seed extends Special {
  id: number;
  customer: number;
  name: string;
  model: string;
  firmware: string;
  connection: PanelEntry['comm_type'];
  state: PanelState;
}

function panelOf(world: World, seed: Seed, createdAt: string): PanelEntry {
  const { id, model, connection, state } = seed;
  const hasConnected = state !== 'new' && state !== 'pre-programmed';
  const isVideo = isVideoOnly(model);
  const build = buildOf(seed.firmware);
  const seen = new Date(world.start - (state === 'offline' ? 45 * DAY : ((id % 20) + 1) * MINUTE)).toISOString();
  const panel: PanelEntry = {
    ...blankPanel(),
    id,
    name: isVideo ? null : `${programmingTypeOf(model)} 1-${id}`,
    comm_type: connection,
    comm_address: connection === 'network' ? `198.51.100.${(id % 250) + 1}:2001` : null,
    account_prefix: 1,
    account_number: id,
    remote_key: isVideo || !hasConnected ? '' : `K${id}`,
    serial_number: isVideo
      ? null
      : `${id % 100 === 0 && id > 6000 ? '0003' : '00A0'}`.slice(0, 8 - String(id).length) + id,
    hardware_model: model,
    hardware_family: familyOf(model),
    arming_system: hasConnected && !isVideo ? (seed.arming ?? 'AREA') : null,
    software_version: build?.version ?? null,
    software_version_modifier: build?.modifier ?? null,
    software_date: hasConnected ? (build?.date ?? null) : null,
    online: state !== 'offline' && state !== 'pre-programmed',
    tracked_outputs: firstOutputs(world, id, model),
    last_connected_at: hasConnected && !isVideo ? seen : null,
    last_hold_at: hasConnected && !isVideo ? seen : null,
  };
  if (isCellular(panel)) {
    const sim = simOf(id, seed.sim ?? 'V');
    panel.comm_address = sim.msisdn;
    panel.sim_identifier = sim.iccid;
    if (isSetUpBySim(model)) panel.serial_number = sim.iccid.slice(-8);
    panel.sim = { ...sim, carrier: carrierOf(sim), activation_date: createdAt };
  }
  if (state === 'online' && !isVideo)
    Object.assign(panel, lastCommand('zone informations refresh', 'success', world.start - 2 * HOUR));
  return Object.assign(panel, seed.panel);
}

const isZQ = (model: string) => model.startsWith('ZQ');

function systemOf(world: World, seed: Seed, packages: string): System {
  const { id, name, model, age = 400 } = seed;
  const customer = world.of(customers).get(seed.customer);
  const createdAt = world.daysAgo(age);
  const isOurs = customer?.dealer_id === 741;
  const services = servicesOf(packages);
  services.id = world.serial();
  services.full_app_enabled_at = services.full_app_enabled ? createdAt : null;
  return {
    id,
    customer_id: seed.customer,
    name,
    address_1: customer?.address1 ?? null,
    address_2: null,
    city: customer?.city ?? null,
    state: customer?.state_province ?? null,
    postal_code: seed.position === null ? null : (customer?.postal_code ?? null),
    country: customer?.country ?? 'US',
    billing_information: null,
    installation_type: isZQ(model) ? 'commercial' : 'residential',
    installed_at: createdAt,
    created_at: createdAt,
    primary_installer_id: isOurs ? 31003 : 31101,
    sales_person_id: isOurs ? 31008 : null,
    panels: [panelOf(world, seed, createdAt)],
    services_manager: Object.assign(services, seed.services),
    known: {
      position: seed.position === undefined ? spotIn(customer?.city, id) : seed.position,
      isSilent: seed.state === 'silent',
      isInAlarm: id === 5022,
      arming: seed.arming ?? 'AREA',
      zones: isVideoOnly(model) ? [] : [1, 2, 3].map((number) => ({ id: world.serial(), number })),
      doors: id === 5001 ? [2, 3, 501] : [],
    },
  };
}

/** Model, firmware and connection of a generated system, by the last digit of its id. */
const BY_LAST_DIGIT: readonly (readonly [string, string, PanelEntry['comm_type']])[] = [
  ['ZNLP', '182', 'cell'],
  ['ZN40', '212', 'persistent'],
  ['ZN40', '202', 'persistent_w_cell_backup'],
  ['ZN20', '194', 'network'],
  ['ZNLP', '212', 'cell'],
  ['SkyvaneV', '193', 'cell'],
  ['ZQ580', '202', 'network'],
  ['NetvaneV', '212', 'persistent'],
  ['ZQ380', '183', 'persistent'],
  ['ZNL', '172', 'cell'],
];
/** A large panel whose firmware doesn't support tests. */
const TOO_OLD_FOR_TESTS = 6018;
/** The services of a generated system, by its id. */
const SERVICES = ['S', 'S z', 'A', ''];

function positionOf(id: number): Position | null {
  if (id % 40 === 0) return null;
  if (id <= 6014) return { latitude: 45.6, longitude: -122.5 };
  return { latitude: (4530 + (id % 37)) / 100, longitude: (-12290 + (id % 53)) / 100 };
}

/** Who installed and who sold the generated systems, by their ids. Of some this is unknown. */
const INSTALLERS = [null, 31003, 31003, 31004, 31005];
const SELLERS = [31009, 31008, null];

/** A generated system. All its fields follow from its id. */
export function byRule(world: World, id: number, customer: number, name: string, position = positionOf(id)): System {
  const [model, usual, connection] = BY_LAST_DIGIT[id % 10];
  const firmware = id === TOO_OLD_FOR_TESTS ? '172' : usual;
  const sim = id % 3 ? 'V' : 'A';
  const seed = { id, customer, name, model, firmware, connection, age: ageByRule(id), sim, position } as const;
  const system = systemOf(world, { ...seed, state: 'online' }, SERVICES[id % 4]);
  if (world.of(customers).get(customer)?.dealer_id === 741) {
    Object.assign(system, { primary_installer_id: INSTALLERS[id % 5], sales_person_id: SELLERS[id % 3] });
    if (id % 7 === 0) system.installation_type = null;
  }
  if (id % 100 === 50) system.panels[0].software_date = BUILDS.find(({ version }) => version === firmware)!.date;
  return system;
}

export const NAMES = ['Home', 'Garage', 'Shop', 'Barn', 'Office', 'Cabin'];

function* seeds(world: World): Generator<System> {
  for (const [id, customer, name, model, firmware, connection, state, services, special] of SHOWCASE)
    yield systemOf(world, { id, customer, name, model, firmware, connection, state, ...special }, services);
  for (let unit = 1; unit <= 150; unit++) yield byRule(world, 6000 + unit, 2007, `Unit ${unit}`);
  for (let customer = 2101; customer <= 2380; customer++)
    for (const [place, id] of systemsByRule(customer - 2101).entries()) yield byRule(world, id, customer, NAMES[place]);
  for (let place = 0; place < 30; place++) yield byRule(world, 7501 + place, 2501 + place, NAMES[0]);
}

export function systems(world: World): Table<System> {
  const table = new Table<System>(5001, seeds(world));
  Object.assign(table.get(6150)!, { panels: [], address_1: null });
  table.get(TENANTS.panel)!.services_manager.store_user_codes = true;
  return table;
}

/**
 * The systems that were added by the console's switch `grow`. Their panels are programmed like those from the start.
 */
export const addedSystems = () => new Set<number>();
