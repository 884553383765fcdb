/*
 * Merges the sent fields into a copy of a stored system, checks the result and returns it, leaving
 * the storing to the caller. The order matters: system fields, services and panel are merged
 * first, then everything is checked together, and last come the fields that follow from accepted
 * values. The panel step also brings numbers and texts into one form, which the checks rely on.
 */
import {
  COMM_TYPES,
  type ControlSystemBody,
  type PanelAttributes,
  type PanelEntry,
  type TrackedOutput,
} from '@/common/api/systems';
import { isVideoOnly } from '@/common/config/panel-models';
import {
  atMost,
  between,
  check,
  lines,
  listOf,
  matches,
  oneOf,
  required,
  applyFields,
  applyList,
  unique,
} from '../../core/records';
import type { World } from '../../core/world';
import { customers } from '../people/customers';
import { findSims } from '../sims/sims';
import { buildOf } from './firmware';
import { logins } from '../people/people';
import { spotIn } from '../places/places';
import { noServices } from './services';
import { blankPanel, familyOf, isCellular, isOtherPanel, MODELS, type System, systems } from './systems';

type Sent = ControlSystemBody['control_system'];

/** The fields that the cloud sets itself, whatever was sent. */
const READ_ONLY = ['customer_id', 'created_at', 'panels', 'services_manager', 'known'] as const;
/**
 * Fields that the plain merge of a sent panel must not touch. Some of them, such as the SIM, the
 * hardware family and the tracked outputs, are worked out in separate steps of takePanel.
 */
const KEPT_OF_PANEL = [
  'hardware_family',
  'arming_system',
  'software_version_modifier',
  'software_date',
  'device_informations',
  'sensor_activity_zones',
  'tracked_outputs',
  'sim',
  'connection_status',
  'last_connected_at',
  'last_disconnected_at',
  'last_hold_at',
  'last_alarm_at',
  'last_command',
  'last_command_status',
  'last_command_at',
  'cell_modem_model',
  'cell_modem_firmware',
] as const;
/** The fields that a connected panel reports itself. */
const REPORTED = ['hardware_model', 'hardware_model_name', 'software_version'] as const;

/** Links the SIM whose number was saved. It may also be the number of its modem. */
function linkSim(world: World, panel: PanelEntry): void {
  const { sim_identifier: identifier, comm_address: msisdn, sim } = panel;
  // The saved text may be another number of a known SIM, so the ICCID of the first match wins.
  // Without a match the text itself is taken as the ICCID.
  const iccid = (identifier && findSims(world, identifier)[0]?.iccid) ?? identifier;
  // Clearing the number unlinks the SIM. Text that leads to no number starting with 89, the prefix
  // of SIM cards, leaves the former link alone, and an unchanged ICCID keeps the existing SIM
  // object.
  if (!iccid) panel.sim = null;
  else if (iccid.startsWith('89') && iccid !== sim?.iccid) panel.sim = { iccid, msisdn };
}

/**
 * Changes the given system in place, so it must be handed the copy and not the stored record.
 */
function takePanel(world: World, { id, panels, known }: System, sent: PanelAttributes): void {
  const panel = (panels[0] ??= { ...blankPanel(), id });
  // This has to be decided before the merge, which overwrites the old serial number. Once a panel
  // has an arming system, its reported fields are locked; a different serial number means another
  // panel, and they can be entered again.
  const hasTold = panel.arming_system && !isOtherPanel(panel.serial_number, sent.serial_number);
  applyFields(panel, sent, hasTold ? [...KEPT_OF_PANEL, ...REPORTED] : KEPT_OF_PANEL, 'panels.');
  if (!hasTold) {
    // The merge shuts out both of these fields, so they are derived here from the model and
    // version just entered.
    panel.hardware_family = panel.hardware_model && familyOf(panel.hardware_model);
    panel.software_version_modifier = buildOf(String(panel.software_version))?.modifier ?? null;
  }
  // Null is left out because String would turn it into the text "null". The others must be text,
  // since later steps call startsWith on them.
  for (const name of ['comm_type', 'comm_address', 'sim_identifier'] as const)
    if (panel[name] !== null) Object.assign(panel, { [name]: String(panel[name]) });
  // Upper case lets "ab12cd34" pass the pattern and match the same serial number held by another
  // system.
  panel.serial_number = panel.serial_number ? String(panel.serial_number).toUpperCase() : null;
  // A null account prefix or number becomes 0 here, which lies below the allowed range.
  panel.account_prefix = Number(panel.account_prefix);
  panel.account_number = Number(panel.account_number);
  linkSim(world, panel);
  panel.tracked_outputs = applyList(
    panel.tracked_outputs as Required<TrackedOutput>[],
    sent.tracked_outputs_attributes,
    () => ({ id: world.serial(), number: '', name: '' }),
  );

  // Zones and doors are part of the panel's programming. Only the choice of those that are shown is stored here.
  for (const { _destroy, number } of listOf(sent.sensor_activity_zones_attributes)) {
    // Removing first avoids duplicates when a zone is sent again, though it then gets a new id.
    // Zones that are not mentioned stay: with 1 and 2 stored, destroying 2 and sending 3 leaves 1
    // and 3.
    known.zones = known.zones.filter((zone) => zone.number !== Number(number));
    if (!_destroy) known.zones.push({ id: world.serial(), number: Number(number) });
  }
  // Unlike the zones, a sent list of doors replaces the whole choice. Without a list the former
  // choice stays.
  const doors = sent.device_informations_attributes;
  if (doors)
    known.doors = listOf(doors)
      .filter(({ tracked }) => tracked)
      .map(({ number }) => Number(number));
}

/**
 * These rules return a message for a wrong value and false for a good one. An undefined value
 * passes here.
 */
const notNull = (value: unknown) => value === null && 'can not be null';
/**
 * A list that was not sent passes; only one sent without entries is wrong.
 */
const notEmpty = (list: unknown) => Array.isArray(list) && !list.length && 'can not be empty';
const isDate = (value: unknown) => !!value && Number.isNaN(new Date(value as string).getTime()) && 'is no date';
/**
 * Numbers are converted before they are compared, so "2" and 2 count as the same output taken
 * twice.
 */
const outputs = (list: unknown) => {
  const numbers = (list as TrackedOutput[]).map(({ number }) => Number(number));
  if (!numbers.every((number) => Number.isInteger(number) && number > 0)) return 'is no output';
  return new Set(numbers).size < numbers.length && 'is taken twice';
};

/** The fields of a panel that are checked, under the names that error messages use. */
function checkedPanel(world: World, id: number, panel: PanelEntry, sent: PanelAttributes) {
  const isVideo = isVideoOnly(panel.hardware_model);
  const isPersistent = !!panel.comm_type?.startsWith('persistent');
  // Gives a list to spread into other rules. Panels that are only for video are exempt, whatever
  // the condition.
  const needs = (isNeeded: boolean) => (isNeeded && !isVideo ? [required] : []);
  const longest = panel.hardware_model?.startsWith('ZQ') ? 16 : 8;
  // The system itself is skipped, or saving it with an unchanged serial number would clash.
  const isUsed = (serial: unknown) =>
    world.of(systems).find((other) => other.id !== id && other.panels[0]?.serial_number === serial);
  // Each entry pairs a value with its rules. Emptiness is judged on the lists as sent, but output
  // numbers on the merged list, so that a new one clashing with a stored one is noticed.
  return {
    hardware_model: [panel.hardware_model, [required, oneOf(...MODELS)]],
    comm_type: [panel.comm_type, isVideo ? [] : [required, oneOf(...COMM_TYPES)]],
    account_prefix: [panel.account_prefix, [between(1, 99)]],
    account_number: [panel.account_number, [between(1, 65535)]],
    remote_key: [
      panel.remote_key,
      [notNull, matches(RegExp(`^.{1,${longest}}$`), `has more than ${longest} characters`)],
    ],
    country_code: [panel.country_code, [notNull]],
    comm_address: [panel.comm_address, needs(panel.comm_type === 'network')],
    serial_number: [
      panel.serial_number,
      [
        ...needs(panel.online && isPersistent),
        matches(/^[0-9A-F]{8}$/, 'must have 8 hexadecimal digits'),
        unique(isUsed),
      ],
    ],
    sim_identifier: [panel.sim_identifier, needs(panel.online && isCellular(panel) && !panel.comm_address)],
    tracked_outputs: [sent.tracked_outputs_attributes, [notEmpty]],
    'tracked_outputs.number': [panel.tracked_outputs, [outputs]],
    sensor_activity_zones: [sent.sensor_activity_zones_attributes, [notEmpty]],
    device_informations: [sent.device_informations_attributes, [notEmpty]],
  } as const;
}

/**
 * Takes the names whose default is a boolean, so a flag added to noServices is checked without a
 * change here.
 */
const FLAGS = Object.entries(noServices()).flatMap(([name, value]) => (typeof value === 'boolean' ? [name] : []));

/** Returns a copy of the system with the sent fields, or refuses all of them if one is wrong. */
export function fillIn(world: World, before: System, sent: Sent): System {
  // The clone keeps the stored system untouched if a later check refuses the request.
  const system = applyFields(structuredClone(before), sent, READ_ONLY);
  const services = applyFields(
    system.services_manager,
    sent.services_manager_attributes,
    ['full_app_enabled_at'],
    'services_manager.',
  );
  // Only the first sent panel counts.
  const [attributes] = listOf(sent.panels_attributes);
  if (attributes) takePanel(world, system, attributes);

  const dealer = world.of(customers).get(system.customer_id)?.dealer_id;
  const isTheirs = (id: unknown) =>
    world.of(logins).find((login) => login.person_id === id && login.accessible_id === dealer);
  // The person already held passes even without a login at this dealer, so a former installer does
  // not block other changes.
  const somebody = (held: number | null) => (id: unknown) =>
    id !== null && id !== held && !isTheirs(id) && 'is nobody of this dealer';
  // Without a sent panel, the stored one is not checked again.
  const panel = attributes ? Object.entries(checkedPanel(world, system.id, system.panels[0], attributes)) : [];
  // Values and rules meet under the same key, such as "panels.serial_number". The rule for name
  // stands after the spread of lines and replaces the one from there.
  check(
    {
      ...system,
      ...Object.fromEntries(panel.map(([name, [value]]) => [`panels.${name}`, value])),
      ...Object.fromEntries(FLAGS.map((name) => [`services_manager.${name}`, services[name as keyof typeof services]])),
    },
    {
      ...lines('name', 'address_1', 'address_2', 'city', 'state', 'postal_code', 'country'),
      name: [required, atMost(255)],
      installation_type: [oneOf(null, '', 'residential', 'commercial')],
      installed_at: [isDate],
      primary_installer_id: [somebody(before.primary_installer_id)],
      sales_person_id: [somebody(before.sales_person_id)],
      ...Object.fromEntries(panel.map(([name, [, rules]]) => [`panels.${name}`, rules])),
      ...Object.fromEntries(FLAGS.map((name) => [`services_manager.${name}`, [oneOf(true, false)]])),
    },
  );

  // Only a changed city moves the system; otherwise its known position stays.
  if (system.city !== before.city) system.known.position = spotIn(system.city, system.id);
  services.premium_video_enabled = services.video_level === 'premium';
  // The first save with the app enabled sets the date, later ones keep it, and switching the app
  // off clears it.
  if (!services.full_app_enabled) services.full_app_enabled_at = null;
  else services.full_app_enabled_at ??= new Date(world.clock.now()).toISOString();
  return system;
}
