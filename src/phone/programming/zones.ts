import { armsByAreas } from '@/common/programming/arming';
import { incoming } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import { zoneSerialNumChange } from '@/common/programming/sensors';
import type { Item } from '@/common/programming/types';
import { onScopeDispose, ref, watch } from 'vue';

/**
 * The value for "unknown" in a sensor's defaults. It must not be copied to the zone: a Night zone would have no area,
 * and never be armed.
 */
const UNSAID = '--';

/** Fills in the fields that depend on the serial number of the open zone. */
export function useZone(panel: Panel) {
  /** The kind of device that has this serial number. */
  const description = ref('');
  let stop = () => {};
  onScopeDispose(() => stop());

  function getSensorDefaults(zone: Item): void {
    if (String((zone.serial_no ?? '') as string).length !== 8) return;
    // The serial numbers on a V-Plex bus don't tell the kind of device.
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
          if (!incoming.isMerging) getSensorDefaults(zone); // only if it was typed or scanned
        },
        { flush: 'sync' },
      );
    },
  };
}
