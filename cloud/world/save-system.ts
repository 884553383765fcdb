/*
 * Merges a sent change into a copy of a stored system and checks the result. `fillIn` leads the
 * way: it clones the system, then hands the clone and one shared `Faults` to the steps for texts,
 * people, panel and services. A step writes valid values into the clone and notes wrong ones,
 * without stopping the other steps. Only at the end are the faults thrown together, so the caller
 * gets either a complete new system or a refusal that names the fields. Storing the result is left
 * to the caller.
 */
import {
  COMM_TYPES,
  type ControlSystemBody,
  type PanelAttributes,
  type PanelEntry,
  type ServicesManager,
} from '@/common/api/systems';
import { refuse } from '../core/errors';
import type { World } from '../core/world';
import { customers } from './customers';
import { buildOf } from './firmware';
import { logins } from './people';
import { spotIn } from './places';
import { blankPanel, familyOf, isCellular, MODELS, type System, systems } from './systems';

type Sent = ControlSystemBody['control_system'];

/** What is wrong with a record, field by field. */
class Faults {
  /**
   * Field names are paths such as `panels.serial_number`, and one field can collect several
   * reasons.
   */
  readonly #faults: Record<string, string[]> = {};

  add(field: string, why: string): void {
    (this.#faults[field] ??= []).push(why);
  }
  /**
   * Does nothing without faults; otherwise it refuses with status 422 and the whole collection.
   */
  throw(): void {
    if (Object.keys(this.#faults).length) throw refuse(422, this.#faults);
  }
}

const TEXTS = [
  'name',
  'address_1',
  'address_2',
  'city',
  'state',
  'postal_code',
  'country',
  'billing_information',
] as const;
const PANEL_TEXTS = ['name', 'comm_address', 'remote_key', 'sim_identifier', 'country_code'] as const;

/**
 * Null counts as a text, so sending null clears a field.
 */
const isText = (value: unknown) => value === null || typeof value === 'string';
/**
 * Numeric strings pass too: '12' is within 99, while '1.5', null and '' are not, since the last
 * two convert to 0.
 */
const isWithin = (value: unknown, most: number) => Number.isInteger(Number(value)) && +value! >= 1 && +value! <= most;

/** Takes over the texts that were sent; one that was not sent stays. */
function takeTexts<Name extends string>(
  to: Partial<Record<Name, unknown>>,
  sent: Partial<Record<Name, unknown>>,
  names: readonly Name[],
  faults: Faults,
  prefix = '',
): void {
  for (const name of names) {
    if (sent[name] === undefined) continue;
    if (isText(sent[name])) to[name] = sent[name];
    else faults.add(prefix + name, 'is no text');
  }
}

function takePeople(world: World, system: System, sent: Sent, faults: Faults): void {
  const dealer = world.of(customers).get(system.customer_id)?.dealer_id;
  for (const name of ['primary_installer_id', 'sales_person_id'] as const) {
    const id = sent[name] === undefined ? system[name] : sent[name];
    const isTheirs = () =>
      world
        .of(logins)
        .find(
          (login) => login.person_id === id && login.accessible_type === 'Dealer' && login.accessible_id === dealer,
        );
    // An unchanged id is accepted without a lookup, so a system can still be saved when its
    // installer no longer has a login at this dealer. The logins are searched only for a new id
    // that is not null.
    if (id === system[name]) continue;
    if (id === null || isTheirs()) system[name] = id;
    else faults.add(name, 'is nobody of this dealer');
  }
}

function takeServices(world: World, system: System, sent: Partial<ServicesManager>, faults: Faults): void {
  const services = system.services_manager;
  // Remembered before the loop, which may overwrite it; the time below depends on the change.
  const before = services.full_app_enabled;
  for (const [name, value] of Object.entries(sent)) {
    // The id and the time of enabling can't be set from outside, and names that the stored
    // services lack are ignored.
    if (name === 'id' || name === 'full_app_enabled_at' || !Object.hasOwn(services, name)) continue;
    // The stored value decides which kind is accepted: a boolean is replaced only by a boolean,
    // and a null only by a text or null.
    const held = services[name as keyof ServicesManager];
    if (held === null ? isText(value) : typeof value === typeof held) Object.assign(services, { [name]: value });
    else faults.add(`services_manager.${name}`, 'has a value of another kind');
  }
  // Derived from the level, so a sent `premium_video_enabled` has no lasting effect.
  services.premium_video_enabled = services.video_level === 'premium';
  // The time is set only when the app goes from off to on. Later saves keep it, and switching off
  // clears it.
  if (services.full_app_enabled && !before) services.full_app_enabled_at = new Date(world.clock.now()).toISOString();
  if (!services.full_app_enabled) services.full_app_enabled_at = null;
}

function takeOutputs(world: World, panel: PanelEntry, sent: PanelAttributes, faults: Faults): void {
  for (const { _destroy, id, number, name } of sent.tracked_outputs_attributes ?? []) {
    // Without the check for undefined, a new output sent without an id could match a stored one
    // that has none.
    const held = panel.tracked_outputs.find((output) => output.id === id && id !== undefined);
    if (_destroy) panel.tracked_outputs = panel.tracked_outputs.filter((output) => output !== held);
    else if (held) Object.assign(held, { number, name });
    else panel.tracked_outputs.push({ id: world.serial(), number, name });
  }
  // The final list is checked, not each entry, so two outputs can swap the numbers 1 and 2 in one
  // request. Converting first makes '5' and 5 count as the same number.
  const numbers = panel.tracked_outputs.map(({ number }) => Number(number));
  if (!numbers.every((number) => isWithin(number, 999))) faults.add('panels.tracked_outputs.number', 'is no output');
  else if (new Set(numbers).size < numbers.length) faults.add('panels.tracked_outputs.number', 'is taken twice');
}

/** The zones and doors themselves belong to the panel's programming: only whether they are shown is kept here. */
function takeTracked(world: World, { known }: System, sent: PanelAttributes): void {
  for (const { _destroy, number } of sent.sensor_activity_zones_attributes ?? []) {
    // Removing the old entry first keeps a zone from being listed twice when it is sent again; it
    // then gets a new id.
    known.zones = known.zones.filter((zone) => zone.number !== Number(number));
    if (!_destroy) known.zones.push({ id: world.serial(), number: Number(number) });
  }
  // Unlike the zones, which change one by one, a sent list of doors replaces the stored one.
  const doors = sent.device_informations_attributes;
  if (doors) known.doors = doors.filter(({ tracked }) => tracked).map(({ number }) => Number(number));
}

/** The model and firmware of a panel that has not told them itself. */
function takeModel(panel: PanelEntry, sent: PanelAttributes, faults: Faults): void {
  // A panel with an `arming_system` keeps its model and firmware, whatever was sent.
  if (panel.arming_system) return;
  const model = sent.hardware_model ?? panel.hardware_model;
  if (!model || !MODELS.includes(model))
    return faults.add('panels.hardware_model', model ? 'is unknown' : 'is missing');
  panel.hardware_model = model;
  panel.hardware_family = familyOf(model);
  if (sent.hardware_model_name !== undefined) panel.hardware_model_name = sent.hardware_model_name || null;
  // An unsent version leaves version and modifier alone, while null clears the version.
  if (sent.software_version === undefined) return;
  const build = buildOf(String(sent.software_version));
  panel.software_version = sent.software_version === null ? null : String(sent.software_version);
  panel.software_version_modifier = build?.modifier ?? null;
}

/** The SIM behind the number that was saved. A modem's number is that of a SIM found before: its link stays. */
function linkSim(panel: PanelEntry): void {
  // An empty identifier removes the link. One that starts with 89 is taken as a SIM number and
  // makes a new link, unless it is the linked one already. Any other leaves the link as it is.
  const { sim_identifier: identifier, comm_address: msisdn } = panel;
  if (!identifier) panel.sim = null;
  else if (identifier.startsWith('89') && identifier !== panel.sim?.iccid) panel.sim = { iccid: identifier, msisdn };
}

/** What the cloud needs to know to reach a panel. */
function checkReach(panel: PanelEntry, faults: Faults): void {
  if (!panel.comm_type) return faults.add('panels.comm_type', 'is missing');
  if (!COMM_TYPES.includes(panel.comm_type)) return faults.add('panels.comm_type', 'is unknown');
  if (panel.comm_type === 'network' && !panel.comm_address) faults.add('panels.comm_address', 'is missing');
  // The serial number and SIM are demanded only of a panel that is online.
  if (!panel.online) return;
  if (panel.comm_type.startsWith('persistent') && !panel.serial_number)
    faults.add('panels.serial_number', 'is missing');
  if (isCellular(panel) && !panel.comm_address && !panel.sim_identifier)
    faults.add('panels.sim_identifier', 'is missing');
}

/**
 * Texts and model come first, because the SIM link and the later checks read the merged panel
 * rather than what was sent.
 */
function takePanel(world: World, system: System, sent: PanelAttributes, faults: Faults): void {
  // A system without a panel gets a blank one under the system's own id.
  const panel = (system.panels[0] ??= { ...blankPanel(), id: system.id });
  for (const name of ['remote_key', 'country_code'] as const)
    if (sent[name] === null) faults.add(`panels.${name}`, 'can not be null');
  // A list must be left out if nothing changes: an empty `tracked_outputs_attributes` is reported
  // as `panels.tracked_outputs`.
  const lists = Object.entries(sent).filter(([, value]) => Array.isArray(value) && !value.length);
  for (const [name] of lists) faults.add(`panels.${name.replace('_attributes', '')}`, 'can not be empty');

  takeTexts(panel, sent, PANEL_TEXTS, faults, 'panels.');
  takeModel(panel, sent, faults);
  if (sent.comm_type !== undefined) panel.comm_type = sent.comm_type;
  if (typeof sent.online === 'boolean') panel.online = sent.online;
  for (const [name, most] of [
    ['account_prefix', 99],
    ['account_number', 65535],
  ] as const) {
    // The stored number is checked when none was sent, so a new panel can't be saved without valid
    // numbers.
    const number = sent[name] === undefined ? panel[name] : sent[name];
    if (isWithin(number, most)) panel[name] = Number(number);
    else faults.add(`panels.${name}`, `must be between 1 and ${most}`);
  }

  if (sent.sim_identifier !== undefined) linkSim(panel);

  // Compared and stored in capitals, so 'ab12cd34' clashes with 'AB12CD34' of another system. An
  // empty one becomes null and skips both checks.
  const serial = sent.serial_number === undefined ? panel.serial_number : sent.serial_number;
  panel.serial_number = serial ? String(serial).toUpperCase() : null;
  if (panel.serial_number && !/^[0-9A-F]{8}$/.test(panel.serial_number))
    faults.add('panels.serial_number', 'must have 8 hexadecimal digits');
  else if (panel.serial_number && isUsedElsewhere(world, system.id, panel.serial_number))
    faults.add('panels.serial_number', 'is already in use');

  // These panels need no connection details, and their remote key has no length limit here.
  if (panel.hardware_model !== 'Video Only') {
    checkReach(panel, faults);
    const most = panel.hardware_model?.startsWith('ZQ') ? 16 : 8;
    if ((panel.remote_key ?? '').length > most) faults.add('panels.remote_key', `has more than ${most} characters`);
  }
  takeOutputs(world, panel, sent, faults);
  takeTracked(world, system, sent);
}

const isUsedElsewhere = (world: World, id: number, serial: string) =>
  world.of(systems).find((other) => other.id !== id && other.panels[0]?.serial_number === serial);

/** Fills what was sent into a copy of the system, and refuses all of it if a part is wrong. */
export function fillIn(world: World, before: System, sent: Sent): System {
  // The stored system stays untouched if the change is refused, and `before` still shows the old
  // city for the comparison below.
  const system = structuredClone(before);
  const faults = new Faults();
  takeTexts(system, sent, TEXTS, faults);
  // Checked after merging: a request without a name passes if the stored system has one, but
  // blanks alone do not.
  if (!system.name?.trim()) faults.add('name', 'is missing');
  if (sent.installation_type !== undefined) {
    if ([null, '', 'residential', 'commercial'].includes(sent.installation_type))
      system.installation_type = sent.installation_type || null;
    else faults.add('installation_type', 'is unknown');
  }
  if (sent.installed_at !== undefined) {
    if (!sent.installed_at || !Number.isNaN(Date.parse(sent.installed_at)))
      system.installed_at = sent.installed_at || null;
    else faults.add('installed_at', 'is no date');
  }
  // The position is worked out again only when the city changes, and is null for a town without a
  // known position.
  if (system.city !== before.city) system.known.position = spotIn(system.city, system.id);
  takePeople(world, system, sent, faults);
  // Only the first panel sent is used.
  const [panel] = sent.panels_attributes ?? [];
  if (panel) takePanel(world, system, panel, faults);
  // Runs even if no services were sent, so the derived fields are brought up to date on each save.
  takeServices(world, system, sent.services_manager_attributes ?? {}, faults);
  // Must stay behind the last step, or faults found later would be lost and the system returned
  // with them.
  faults.throw();
  return system;
}
