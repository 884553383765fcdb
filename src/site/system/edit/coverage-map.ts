/*
 * Finds the place of a system and holds the state of a map that shows the coverage there. findSite
 * prefers the coordinates that the dashboard has for a saved system, and otherwise looks up the
 * address, completed from the customer's. useCoverageMap starts this search in open() and keeps
 * the outcome in site, from which places and note are derived.
 */
import type { MapTheme } from '@/common/config/maps';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import { type Carrier, coverageTiles, hasCoverage } from '@/common/systems/coverage-tiles';
import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { GeoLocationService } from '@/common/systems/geo-location-service';
import type { Place } from '@/common/widgets/map/map';
import { reactive } from 'vue';

type Editor = Pick<ControlSystemEditor, 'controlSystem' | 'panel' | 'sysForm' | 'copyAddress'>;

/** The system's address. Missing parts are taken from the customer's address, if that is in the same town. */
async function addressOf({ controlSystem: system, sysForm, copyAddress }: Editor) {
  // The country alone doesn't count as an address. A form that is read-only stays unchanged; the
  // customer's address then only serves the search.
  const hasAddress = system.address_1 || system.city || system.postal_code;
  if (!hasAddress && !sysForm.isReadonly) await copyAddress();
  const { customerInfo } = UserService;
  // The towns must match exactly. If the system is in Dayton and the customer in Austin, a missing
  // postal code stays missing, and findSite gives up instead of mixing two addresses.
  const customer = !system.city || system.city === customerInfo?.city ? customerInfo : undefined;
  return {
    Address: system.address_1 || customer?.address1,
    PostalCode: system.postal_code || customer?.postal_code,
    Country: system.country || customer?.country,
  };
}

/** Undefined if nobody knows where the system is. */
export async function findSite(editor: Editor): Promise<Place | undefined> {
  const { id, isNew, name } = editor.controlSystem;
  const site = { id: id ?? 'new', name: name ?? '' };
  const row = isNew ? undefined : await DashboardDataService.getUnfilteredMapDataForPanel(UserService.dealer_id!, id!);
  // Zero counts as missing, just like null, and leads on to the search by address.
  if (row?.latitude && row.longitude) return { ...site, latitude: row.latitude, longitude: row.longitude };

  const { Address, PostalCode, Country } = await addressOf(editor);
  if (!Address || !PostalCode || !Country) return undefined;
  const { Latitude, Longitude } = await GeoLocationService.requestLatLong({ Address, PostalCode, Country });
  return { ...site, latitude: Latitude, longitude: Longitude };
}

/** Shows whether a cellular panel would have service at the place of the system. */
export function useCoverageMap(editor: Editor) {
  const begin = lastRun();

  const map = reactive({
    /** The carrier that the user has chosen. Default: that of the SIM. */
    chosen: undefined as Carrier | undefined,
    theme: 'LIGHT' as MapTheme,
    hasData: { verizon: true, att: true },
    site: 'searched' as 'searched' | 'unknown' | Place,

    get layerSelector(): Carrier {
      // Matches 'AT&T' and 'att' alike. Every other carrier, and a missing one, gives 'verizon'.
      return map.chosen ?? (/^AT&?T$/i.test(editor.panel.sim_carrier ?? '') ? 'att' : 'verizon');
    },
    set layerSelector(carrier) {
      map.chosen = carrier;
    },
    get tiles(): string {
      return coverageTiles(map.layerSelector);
    },
    get places(): Place[] {
      return typeof map.site === 'string' ? [] : [map.site];
    },
    get note(): string {
      const { layerSelector, hasData, site } = map;
      // Missing coverage data goes before an unknown address, since only one note is shown.
      if (!hasData[layerSelector])
        return layerSelector === 'att'
          ? 'AT&T coverage data coming soon...'
          : 'Verizon coverage data not currently avalible.';
      return site === 'unknown' ? 'The address of this system was not found on the map.' : '';
    },

    changeStyle(): void {
      map.theme = map.theme === 'LIGHT' ? 'DARK' : 'LIGHT';
    },
    async open(): Promise<void> {
      // If the map is opened again during a search, the result of the earlier one is dropped at
      // the end, so it can't replace the later one.
      const isLate = begin();
      Object.assign(map, { chosen: undefined, site: 'searched' });
      // Not awaited: the place may appear before these answers. Until they come, hasData keeps its
      // previous values, which are true at first, so no note appears too early.
      for (const carrier of ['verizon', 'att'] as const)
        void hasCoverage(carrier).then((has) => (map.hasData[carrier] = has));
      const site = await findSite(editor).catch((failure) => log.debug('The site was not found', failure));
      if (!isLate()) map.site = site ?? 'unknown';
    },
  });
  return map;
}
