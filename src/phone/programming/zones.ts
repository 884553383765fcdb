import { armsByAreas } from '@/common/programming/arming';
import { useFollowing } from '@/common/programming/form/put-back';
import type { Panel } from '@/common/programming/panel';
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

/** Fills in the fields of the open zone that depend on its serial number. To be called when a zone opens. */
export function useSensorDefaults(panel: Panel): (zone: Item) => void {
  let stop = () => {};
  onScopeDispose(() => stop());
  return (zone) => {
    stop();
    const fields = ['contact_no', 'tipe', 'area_list'];
    stop = useFollowing({ panel, concept: 'zone_informations', item: zone, field: 'serial_no', fields }, () => {
      if (isComplete(zone)) fillIn(panel, zone);
    });
  };
}
