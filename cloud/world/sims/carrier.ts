import { HOUR, DAY } from '@/common/lib/time-spans';
import type { ConnectionEvent, DeviceInformation } from '@/common/api/sims';
import type { World } from '../../core/world';
import { simOf } from './sim-numbers';
import { findSims } from './sims';

const isSimOf = (panelId: number, number: string) => simOf(panelId, 'V').iccid === number;
/** The carrier has lost the first of these SIMs, and says nothing about the second. */
export const isLost = (number: string) => isSimOf(5010, number);
const isUntold = (number: string) => isSimOf(5009, number);

const known = (world: World, number: string) =>
  findSims(world, number).find(({ carrier, iccid }) => carrier === 'Verizon' && !isUntold(iccid));

export function deviceInformation(world: World, number: string): DeviceInformation | null {
  const sim = known(world, number);
  if (!sim) return null;
  const isActive = sim.status_type === 'active';
  return {
    carrier_information: { carrier_information: { state: isActive ? 'active' : 'deactive' } },
    last_connection_date: new Date(world.clock.now() - HOUR).toISOString(),
    connected: isActive,
  };
}

const attribute = (key: string, value: string) => ({ key, value });
/**
 * When a SIM was connected, in days before now, and at which station. The oldest comes first, and the newest has no
 * station.
 */
const CONNECTIONS: readonly (readonly [days: number, station?: string])[] = [
  [30, '00A100021A3C'],
  [12, '00A100021A3C'],
  [2, '00A100021A2B'],
  [0],
];

/** Both days, like "2026-03-24", belong to the period. */
export function connections(world: World, number: string, from: string, to: string): ConnectionEvent[] {
  if (known(world, number)?.status_type !== 'active') return [];
  return CONNECTIONS.filter(([days]) => {
    const at = world.clock.now() - HOUR - days * DAY;
    // The caller may be in another time zone, so the period is a day longer on both sides.
    return at >= Date.parse(from) - DAY && at < Date.parse(to) + 2 * DAY;
  }).map(([, station]) => ({
    connection_event_attributes: {
      connection_event_attribute: [
        attribute('EventType', 'Start'),
        ...(station ? [attribute('Account3GppBSID', station)] : []),
      ],
    },
  }));
}
