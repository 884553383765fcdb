import { armsByAreas } from '@/common/programming/arming';
import { incoming } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import { zoneSerialNumChange } from '@/common/programming/sensors';
import type { Item } from '@/common/programming/types';
import { onScopeDispose, ref, watch } from 'vue';

/** Of a sensor that says nothing of its zone. Written there, a Night zone would have no area, and never be armed. */
const UNSAID = '--';

/** What follows from the serial number of the zone that is open. */
export function useZone(panel: Panel) {
  /** What the device with that serial number is. */
  const description = ref('');
  let stop = () => {};
  onScopeDispose(() => stop());

  function getSensorDefaults(zone: Item): void {
    if (String((zone.serial_no ?? '') as string).length !== 8) return;
    // What the numbers on a V-Plex bus begin with says nothing of their devices.
    if (!panel.isVplexZone(zone.number!)) {
      const { description: what, tipe, contact_no, area } = panel.getZoneDefaults(zone);
      description.value = what;
      zone.contact_no = contact_no;
      if (tipe !== UNSAID) zone.tipe = tipe;
      if (area !== UNSAID && !armsByAreas(panel)) zone.area_list = area;
    }
    zoneSerialNumChange(panel, zone);
  }

  return {
    description,
    open(zone: Item): void {
      stop();
      description.value = '';
      stop = watch(
        () => zone.serial_no,
        () => {
          if (!incoming.isMerging) getSensorDefaults(zone); // it was typed or scanned
        },
        { flush: 'sync' },
      );
    },
  };
}
