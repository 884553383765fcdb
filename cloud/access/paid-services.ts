import type { ServicesManager } from '@/common/api/systems';
import { isVideoOnly } from '@/common/config/panel-models';
import type { System } from '../world/systems/systems';
import type { Caller } from './caller';
import type { Right } from './rights';

type Services = Omit<ServicesManager, 'id'>;
type Name = keyof Services;
type Held = Pick<System, 'panels' | 'known'> & { readonly services_manager: Services };

const APPS: readonly Name[] = ['arming_app_enabled', 'full_app_enabled'];
const INCLUDED: readonly Name[] = [...APPS, 'schedule_edit_enabled', 'geofencing_enabled', 'user_code_edit_enabled'];
/** Part of a package, but also sold separately. */
const OF_PACKAGES: readonly Name[] = [
  'door_edit_enabled',
  'real_time_events_enabled',
  'hikvision_doorbell_enabled',
  'doorbell_total',
];
const ADD_ONS: readonly Name[] = [
  'thermostat_control_enabled',
  'light_control_enabled',
  'lock_control_enabled',
  'traffic_count_enabled',
  'sensor_activity_enabled',
  'video_level',
  'video_service_level',
  'video_verification_enabled',
  'video_analytics',
  'basic_video_enabled',
  'four_additional_video_channels_enabled',
  'ring_enabled',
  'standard_hikvision_nvr_enabled',
  'open_eye_enabled',
  'eagle_eye_enabled',
  'dw_spectrum_enabled',
];
/** For each list of services the rights, one of which is needed to change them. */
const PAID: readonly (readonly [readonly Name[], ...Right[]])[] = [
  [INCLUDED, 'canEditIncludedFeatures'],
  [OF_PACKAGES, 'canEditIncludedFeatures', 'canEditAddOnFeatures'],
  [ADD_ONS, 'canEditAddOnFeatures'],
];

const isOff = (value: unknown) => !value || value === 'none' || value === 'no_video';

/** Adds numbers that belong to services in use, as old records and the dealer's defaults may lack them. */
function complete(services: Services): Services {
  const { video_level, video_service_level: level, hikvision_doorbell_enabled, doorbell_total } = services;
  return {
    ...services,
    video_service_level: video_level === 'none' ? 'no_video' : level === 'no_video' ? 'standard' : level,
    doorbell_total: hikvision_doorbell_enabled ? doorbell_total || 1 : 0,
  };
}

/**
 * Refuses callers who may edit systems but not change their cost. Services that end because of another model, or
 * together with the app, need no such right.
 */
export function mustChangeServices(caller: Caller, before: Held, after: Held): void {
  const [old, now] = [before, after].map(({ services_manager }) => complete(services_manager));
  const model = after.panels[0]?.hardware_model;
  const isOtherModel = model !== before.panels[0]?.hardware_model;
  function isChosen(name: Name): boolean {
    if (now[name] === old[name]) return false;
    if (isOff(now[name])) return !isOtherModel && (now.full_app_enabled || APPS.includes(name));
    return !(name === 'full_app_enabled' && isVideoOnly(model));
  }
  for (const [names, ...rights] of PAID) if (names.some(isChosen)) caller.mustAny(...rights);
  // Reports are charged for each door.
  if (after.known.doors.some((door) => !before.known.doors.includes(door))) caller.must('canEditIncludedFeatures');
}
