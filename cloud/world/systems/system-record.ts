import type { ControlSystem, DoorEntry, PanelEntry } from '@/common/api/systems';
import type { World } from '../../core/world';
import { events } from './events';
import { formerStaff, type Login, logins } from '../people/people';
import { programmed } from '../panels/programming';
import { blankPanel, lastHold, stateOf, type System } from './systems';

const personFields = <Role extends 'primary_installer' | 'sales_person'>(role: Role, person: Login | undefined) =>
  ({
    [`${role}_first_name`]: person?.first_name ?? null,
    [`${role}_last_name`]: person?.last_name ?? null,
    [`${role}_email_address`]: person?.email ?? null,
  }) as Record<`${Role}_${'first_name' | 'last_name' | 'email_address'}`, string | null>;

/** Returns a function that answers systems: the record, with fields that follow from other data at this moment. */
export function recorder(world: World): (system: System) => ControlSystem {
  const personnel = new Map<number, Login>();
  for (const login of [...world.of(formerStaff), ...world.of(logins)])
    if (login.accessible_type === 'Dealer') personnel.set(login.person_id, login);
  const alarms = new Map<number, string>();
  for (const { panel_id, kind, created_at } of world.of(events))
    if (kind === 'alarm' && created_at > (alarms.get(panel_id) ?? '')) alarms.set(panel_id, created_at);
  const now = world.clock.now();

  return (system) => {
    const { known: _, panels, ...record } = system;
    const status: Partial<PanelEntry> = {
      last_alarm_at: alarms.get(system.id) ?? null,
      connection_status: stateOf(system) === 'online' ? 'connected' : 'disconnected',
      last_hold_at: lastHold(system, now),
    };
    return {
      ...record,
      ...personFields('primary_installer', personnel.get(system.primary_installer_id!)),
      ...personFields('sales_person', personnel.get(system.sales_person_id!)),
      panels: panels.map((panel) => ({ ...panel, ...status })),
    };
  };
}

/** A system for its edit form, with the zones for reports and the doors for door control that its panel has. */
export function forEditing(world: World, system: System): ControlSystem {
  const record = recorder(world)(system);
  const { zones, doors } = system.known;
  const offered = programmed(world, system.id, 'zone_informations').map((zone) => ({
    id: zones.find(({ number }) => number === Number(zone.number))?.id ?? null,
    number: String(zone.number),
    name: String(zone.name),
  }));
  const devices = programmed(world, system.id, 'device_informations').map((device) => ({
    ...(device as unknown as DoorEntry),
    tracked: doors.includes(Number(device.number)),
  }));
  // For a system without a panel the form gets an empty one, so that a panel can be added.
  const [panel = blankPanel()] = record.panels;
  return { ...record, panels: [{ ...panel, sensor_activity_zones: offered, device_informations: devices }] };
}
