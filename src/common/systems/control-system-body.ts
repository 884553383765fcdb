/*
 * Builds the body that a save sends, from the system as it was edited. `bodyOf` turns each panel
 * into a record with `panelBody`, which drops what must not be sent, adds the child lists from
 * `listsOf` and, if the panel has no `arming_system`, the choices from `guessOf`. The services
 * come last, because which of them may stay on depends on the model in the first panel's finished
 * record. The helpers build new objects by filtering and spreading, so the edited system keeps its
 * own fields.
 */
import type { UntypedRecord } from '@/common/api/resource';
import type { ControlSystemBody, ServicesManager } from '@/common/api/systems';
import { isVideoOnly } from '@/common/config/panel-models';
import { copy, isMissing } from '@/common/lib/model';
import type { controlSystemModel } from './control-system-model';
import { programmingType } from './programming-types';

const asText = (value: unknown) => (isMissing(value) ? '' : String(value as string).toUpperCase());
const without = (fields: object, ...names: string[]): UntypedRecord =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !names.includes(name)));

/** Fields that only the cloud sets. */
const STATUS = [
  'connection_status',
  'description',
  'features',
  'last_command',
  'last_command_at',
  'last_command_status',
  'last_connected_at',
  'last_disconnected_at',
  'last_hold_at',
  'software_date',
  'cell_modem_firmware',
  'cell_modem_model',
  'last_alarm_at',
];
/**
 * Removed from the services in every save, whether or not the standard app is on.
 */
const OLD_FLAGS = [
  'basic_video_enabled',
  'premium_video_enabled',
  'four_additional_video_channels_enabled',
  'full_app_enabled_at',
];

/** Services that stay on without the standard app. */
const INDEPENDENT = ['arming_app_enabled', 'store_user_codes', 'competitor_upgrade_program'];
/**
 * These stay on only if the first panel is video only; with any other panel they go off together
 * with the standard app.
 */
const INDEPENDENT_VIDEO = [
  'hikvision_doorbell_enabled',
  'open_eye_enabled',
  'standard_hikvision_nvr_enabled',
  'eagle_eye_enabled',
  'ring_enabled',
];

type Panel = controlSystemModel['panels'][number];

/** The lists to send. Empty ones are left out, as the cloud refuses them. */
function listsOf({ tracked_outputs, device_informations, sensor_activity_zones }: Panel): UntypedRecord {
  // Only changes are sent. A zone without an id goes out if it is now tracked, and a stored zone
  // goes out with `_destroy` if it is no longer tracked. A stored zone that is still tracked, or a
  // new one that was never chosen, is left out.
  const zones = sensor_activity_zones
    .filter(({ id, tracked }) => (isMissing(id) ? tracked === true : tracked === false))
    .map((zone) => ({ ...without(zone, 'tracked'), ...(!isMissing(zone.id) && { _destroy: true }) }));
  const lists = {
    tracked_outputs_attributes: tracked_outputs,
    device_informations_attributes: device_informations.map((door) => without(door, 'device648')),
    sensor_activity_zones_attributes: zones,
  };
  return Object.fromEntries(Object.entries(lists).filter(([, list]) => list.length));
}

/** For a panel that has not reported its model, the model that was chosen. */
function guessOf({ programming_type, software_version, hardware_model }: Panel): UntypedRecord {
  const type = programmingType(programming_type ?? '');
  if (!type) return { hardware_model: undefined };
  // NaN makes the comparison below false, so an undefined version is never raised. Otherwise a
  // version below the oldest one of the type is replaced: with an oldest of 200, "183" is sent as
  // "200", while "210" stays as it is.
  const version = software_version === undefined ? NaN : Number(software_version);
  return {
    hardware_model: type.model ?? hardware_model,
    ...(type.oldest && version < type.oldest && { software_version: String(type.oldest) }),
    ...(isVideoOnly(programming_type) && {
      name: null,
      comm_type: null,
      comm_address: null,
      special_panel: undefined,
    }),
  };
}

function panelBody(panel: Panel): UntypedRecord {
  const { programming_type, account_prefix, account_number, arming_system, country_code } = panel;
  const kept = without(
    panel,
    ...STATUS,
    'tracked_outputs',
    'device_informations',
    'sensor_activity_zones',
    'arming_system',
    'hardware_family',
    'programming_type',
    'found_numbers',
  );
  // The order of the spreads matters. `name` and the lines after it replace what `kept` brought
  // along, and `guessOf` comes last so that its null `name` and `comm_address` win for a
  // video-only type. A panel with an `arming_system` gets an undefined `hardware_model` instead of
  // the one in `kept`.
  return {
    ...kept,
    ...listsOf(panel),
    name: `${programming_type} ${account_prefix}-${account_number}`,
    comm_address: panel.comm_address ? asText(panel.comm_address) : panel.comm_address,
    remote_key: asText(panel.remote_key),
    country_code: country_code ?? '',
    ...(isMissing(arming_system) ? guessOf(panel) : { hardware_model: undefined }),
  };
}

/** The services to send. Without the standard app, everything that belongs to it is off. */
function servicesBody(services: ServicesManager, hasPanel: boolean): UntypedRecord {
  const kept = without(services, ...OLD_FLAGS);
  if (services.full_app_enabled) return kept;
  const free = hasPanel ? INDEPENDENT : [...INDEPENDENT, ...INDEPENDENT_VIDEO];
  // Only booleans are switched off; numbers and texts keep their values. Example: with a panel and
  // without the standard app, `arming_app_enabled` stays true, but a true `ring_enabled` becomes
  // false.
  const off = Object.entries(kept).filter(([name, value]) => typeof value === 'boolean' && !free.includes(name));
  return { ...kept, ...Object.fromEntries(off.map(([name]) => [name, false])) };
}

/** The body of a save. */
export function bodyOf(system: controlSystemModel): ControlSystemBody {
  const { panels, services_manager } = system;
  // Needs at least one panel, as `first.hardware_model` is read below.
  const [first, ...others] = panels.map(panelBody);
  const record = without(system, 'panels', 'services_manager');
  const body = {
    control_system: {
      ...record,
      panels_attributes: [first, ...others],
      services_manager_attributes: servicesBody(services_manager, !isVideoOnly(first.hardware_model as string)),
    },
  };
  return copy(body) as ControlSystemBody;
}
