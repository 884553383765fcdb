import { armsByAreas } from '@/common/programming/arming';
import { findItem } from '@/common/programming/compare';
import { useFollowing } from '@/common/programming/form/put-back';
import type { Panel } from '@/common/programming/panel';
import { same } from '@/common/lib/model';
import { zoneSerialNumChange } from '@/common/programming/sensors';
import type { Item } from '@/common/programming/types';
import { isWireless } from '@/common/programming/wiring';
import { onScopeDispose } from 'vue';

/**
 * The value for "unknown" in a sensor's defaults. It must not be copied to the zone: a Night zone would have no area,
 * and never be armed.
 */
const UNSAID = '--';

const isComplete = ({ serial_no }: Item) => String((serial_no ?? '') as string).length === 8;

/** The kind of sensor of a wireless zone. Undefined until its serial number is complete. */
export const sensorOf = (panel: Panel, zone: Item): string | undefined =>
  isWireless(panel, 'zone_informations', zone) && isComplete(zone)
    ? panel.getZoneDefaults(zone).description
    : undefined;

/** Whether a sensor was replaced by another one of its kind. The zone then stays what it was programmed to be. */
function isSameKind(panel: Panel, zone: Item): boolean {
  const stored = zone.isNew ? undefined : findItem(panel.pristine.zone_informations, 'number', zone.number);
  return stored !== undefined && isComplete(stored) && sensorOf(panel, stored) === sensorOf(panel, zone);
}

function fillIn(panel: Panel, zone: Item): void {
  // The serial numbers on a V-Plex bus don't tell the kind of device.
  if (!panel.isVplexZone(zone.number!)) {
    const { tipe, contact_no, area } = panel.getZoneDefaults(zone);
    zone.contact_no = contact_no;
    if (tipe !== UNSAID) zone.tipe = tipe;
    if (area !== UNSAID && !armsByAreas(panel)) zone.area_list = area;
  }
  zoneSerialNumChange(panel, zone);
}

const FIELDS = ['contact_no', 'tipe', 'area_list'];
const valuesOf = (zone: Item): Item => Object.fromEntries(FIELDS.map((field) => [field, zone[field]]));

/** Fills in the fields of the open zone that depend on its serial number. To be called when a zone opens. */
export function useSensorDefaults(panel: Panel): (zone: Item) => void {
  let stop = () => {};
  onScopeDispose(() => stop());
  return (zone) => {
    stop();
    const begun = valuesOf(zone);
    let filled: Item | undefined;
    function follow(): void {
      if (!isComplete(zone)) return;
      if (!isSameKind(panel, zone)) {
        fillIn(panel, zone);
        filled = valuesOf(zone);
        return;
      }
      if (filled && same(valuesOf(zone), filled)) Object.assign(zone, begun); // another kind was typed in between
      zoneSerialNumChange(panel, zone);
    }
    const following = { panel, concept: 'zone_informations', item: zone, field: 'serial_no', fields: FIELDS } as const;
    stop = useFollowing(following, follow);
  };
}
