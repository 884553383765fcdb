import { HttpFailure } from '@/common/api/http';
import type { ConnectionEvent } from '@/common/api/sims';

/** The base station in the latest event that has one. */
export function baseStationIn(events: readonly ConnectionEvent[]): string | undefined {
  return events
    .toReversed()
    .flatMap((event) => event.connection_event_attributes.connection_event_attribute)
    .find(({ key, value }) => /Account3GppBSID/i.test(key) && value)?.value;
}

/** The text contains three 16-bit numbers. The last one contains the cell, and the sector in its lowest 4 bits. */
export function decodeBaseStation(baseStationBsid: string) {
  const part = (place: number) => parseInt(baseStationBsid.slice(place, place + 4), 16);
  const cell = part(8);
  return {
    baseStationSid: part(0),
    baseStationNid: part(4),
    baseStationCid: Math.floor(cell / 16),
    baseStationSectorId: cell % 16,
  };
}

/** The carrier's refusal in one line. */
export function carrierError(failure: unknown): string {
  if (!(failure instanceof HttpFailure)) return '';
  const { status, statusText, data } = failure;
  const { errors } = (data ?? {}) as { errors?: Record<string, string> };
  const listed = errors && Object.entries(errors).map(([name, text]) => `${name}: ${text}`);
  return [`Error: ${status}`, statusText, ...(listed ? [listed.join(',')] : [])].join('  ');
}
