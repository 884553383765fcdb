import { MINUTE } from '@/common/lib/time-spans';
import { hasStatus } from '@/common/api/http';
import { contains, type Id, idText, utc } from '@/common/api/odata';
import { DealerODataAPI } from '@/common/api/reporting';
import type { MapRow, TroubleFlags } from '@/common/api/report-rows';
import { PROPS } from '@/common/config/props';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { markRaw } from 'vue';
import { allPages } from './dealer-lists';
import type { OnRows } from './odata-page-service';

const { getDetailedPanelMapData } = DealerODataAPI;

const mapTroubleFields = [
  'arm_inactivity',
  'cell_signal',
  'trouble',
  'alarm',
  'low_battery',
  'ac_trouble',
] as const satisfies (keyof TroubleFlags)[];

/** The fields of a system for the phone's customer summary. */
const customerMapDataFields = [
  'hardware_model',
  'hardware_model_name',
  'panel_id',
  'panel_account_prefix',
  'panel_account_number',
  'panel_serial_number',
  'latitude',
  'longitude',
  'control_system_id',
  'control_system_name',
  'postal_code',
  'control_system_address_1',
  'control_system_address_2',
  'control_system_city',
  'control_system_state',
  ...mapTroubleFields,
] as const satisfies (keyof MapRow)[];
export type CustomerMapRow = Pick<MapRow, (typeof customerMapDataFields)[number]>;

/**
 * New systems are looked for from this time before the last read on, as the cloud's clock may be behind the browser's,
 * and the reporting service is a little late.
 */
const MARGIN = 10 * MINUTE;

/** All systems of a dealer, as they were when the read began. */
interface Snapshot {
  readonly dealerId: Id;
  readonly rows: MapRow[];
  readonly readAt: number;
  /** The number of reloads requested up to then. */
  readonly reloads: number;
}

/** A running read of all systems of a dealer. */
interface Reading {
  readonly dealerId: Id;
  readonly reloads: number;
  readonly listeners: OnRows<MapRow>[];
  whole?: Promise<MapRow[]>;
}

/** Caches the rows of the last dealer, as reading thousands of them can take long. */
class MapCache {
  snapshot?: Snapshot;
  reading?: Reading;
  reloads = 0;
  /** Until when rows may go on changing. What was read before is outdated. */
  changingUntil = 0;

  signedOut(): void {
    this.snapshot = undefined;
    this.reading = undefined;
  }

  isExpired({ readAt }: Snapshot): boolean {
    return readAt < this.changingUntil || Date.now() - readAt > PROPS.mapDataExpTimeout;
  }

  /**
   * Reads all rows. Old rows are kept until all new ones have arrived, as an old but complete list is better than a
   * part.
   */
  async readAll(dealerId: Id, onRows?: OnRows<MapRow>): Promise<MapRow[]> {
    const { snapshot, reading } = this;
    const isUnderWay = reading && sameId(reading.dealerId, dealerId) && reading.reloads === this.reloads;
    const { listeners, whole } = isUnderWay ? reading : this.begin(dealerId);
    if (snapshot && sameId(snapshot.dealerId, dealerId)) onRows?.(snapshot.rows);
    else if (onRows) listeners.push(onRows);
    return whole!;
  }

  /**
   * Starts a read, which continues when the user leaves the screen. Returning to the screen shows the rows read so far.
   */
  begin(dealerId: Id): Reading {
    const { reloads } = this;
    const readAt = Date.now();
    const reading: Reading = markRaw({ dealerId, reloads, listeners: [] });
    const tell: OnRows<MapRow> = (rows) => {
      if (this.reading !== reading) throw 'STALE_STATE_CALL'; // replaced by another read
      for (const listener of reading.listeners) listener(rows);
    };
    const read = async () => {
      try {
        const rows = await allPages(getDetailedPanelMapData, dealerId, { $orderby: 'customer_name' }, tell);
        if (this.reading === reading) this.snapshot = markRaw({ dealerId, rows, readAt, reloads });
        return rows;
      } finally {
        if (this.reading === reading) this.reading = undefined;
      }
    };
    this.reading = reading;
    reading.whole = read();
    return reading;
  }

  /** Returns the cached rows at once, and then adds systems created since. */
  async readNew({ dealerId, rows, readAt }: Snapshot, onRows?: OnRows<MapRow>): Promise<MapRow[]> {
    onRows?.(rows);
    const $filter = `created_at ge ${utc(readAt - MARGIN)}`;
    const added = await allPages(getDetailedPanelMapData, dealerId, { $orderby: 'customer_name', $filter });
    const byId = new Map(rows.map((row) => [row.control_system_id, row]));
    for (const row of added) byId.set(row.control_system_id, row);
    return [...byId.values()];
  }
}

const cache = service(MapCache);

const where = (field: 'customer_id' | 'panel_id', id: Id, fields?: readonly string[]) => ({
  $filter: `${field} eq ${idText(id)}`,
  $select: fields?.join(','),
});
const rowsWhere = (dealerId: Id, ...asked: Parameters<typeof where>): Promise<MapRow[]> =>
  allPages(getDetailedPanelMapData, dealerId, where(...asked));

const ACCOUNT = "cast(account_number, 'Edm.String')";
const PREFIX = "cast(panel_account_prefix, 'Edm.String')";

export const dealerMap = {
  /**
   * One row for each system of the dealer. For some hours, only new systems are read; changed and deleted ones appear
   * after `forceDashboardReload()`. If rows are cached, `onRows` is called with all of them before this returns, and
   * not again.
   */
  async getDealerMapData(dealerId: Id, forceReload = false, onRows?: OnRows<MapRow>): Promise<MapRow[]> {
    const { snapshot } = cache;
    const isFresh =
      snapshot &&
      sameId(snapshot.dealerId, dealerId) &&
      snapshot.reloads === cache.reloads &&
      !cache.isExpired(snapshot);
    return isFresh && !forceReload ? cache.readNew(snapshot, onRows) : cache.readAll(dealerId, onRows);
  },

  /**
   * To be called after customers or systems were added, changed, moved or deleted. If the cloud goes on changing them,
   * `lasting` says for how many milliseconds: until then, each call reads all rows.
   */
  forceDashboardReload(lasting = 0): void {
    cache.reloads++;
    cache.changingUntil = Math.max(cache.changingUntil, Date.now() + lasting);
  },

  /**
   * To be called with what is being read of a system or customer. Corrects the cached rows if a colleague has changed or
   * deleted it since they were read.
   */
  correct(kind: 'control_system' | 'customer', id: Id, reading: Promise<Partial<MapRow>>): void {
    function change(now?: Partial<MapRow>): void {
      const { snapshot } = cache;
      const old = snapshot?.rows.filter((row) => sameId(row[`${kind}_id`], id)) ?? [];
      if (!old.length) return;
      const isMoved = now?.customer_id !== undefined && !sameId(now.customer_id, old[0].customer_id);
      if (isMoved) cache.reloads++; // the row also holds the address of the other customer
      const rows = snapshot!.rows.flatMap((row) => (old.includes(row) ? (now ? [{ ...row, ...now }] : []) : [row]));
      cache.snapshot = markRaw({ ...snapshot!, rows });
    }
    reading.then(change, (failure) => hasStatus(failure, 404) && change());
  },

  /** For the phone's search. Returns one row for each system found, so a customer may appear several times. */
  async getMapDataFKSearch(
    dealerId: Id,
    searchText: string,
  ): Promise<Pick<MapRow, 'customer_dealer_account' | 'customer_name' | 'customer_id'>[]> {
    const fields = ['customer_name', 'control_system_name', 'customer_dealer_account', ACCOUNT];
    const conditions = fields.map((field) => contains(field, searchText));
    // Tables show accounts as "1-5013".
    const [, prefix, number] = /^(\d+)-(\d+)$/.exec(searchText) ?? [];
    if (number) conditions.push(`(${PREFIX} eq '${prefix}' and ${contains(ACCOUNT, number)})`);
    return allPages(getDetailedPanelMapData, dealerId, {
      $filter: conditions.join(' or '),
      $select: 'customer_dealer_account, customer_name, customer_id',
      $top: 100,
    });
  },

  getCustomerMapData: (dealerId: Id, customerId: Id): Promise<CustomerMapRow[]> =>
    rowsWhere(dealerId, 'customer_id', customerId, customerMapDataFields),
  /** Sends the call for a customer's systems before their screen opens. */
  askForCustomerMapData: (dealerId: Id, customerId: Id): void =>
    getDetailedPanelMapData.prefetch({
      ...where('customer_id', customerId, customerMapDataFields),
      dealer_id: idText(dealerId),
    }),

  async getMapDataForPanel(dealerId: Id, panelId: Id): Promise<TroubleFlags | undefined> {
    const [row] = await rowsWhere(dealerId, 'panel_id', panelId, mapTroubleFields);
    return row;
  },
  async getUnfilteredMapDataForPanel(dealerId: Id, panelId: Id): Promise<MapRow | undefined> {
    const [row] = await rowsWhere(dealerId, 'panel_id', panelId);
    return row;
  },
  async getUnfilteredMapDataForCustomer(dealerId: Id, customerId: Id): Promise<MapRow | undefined> {
    const [row] = await rowsWhere(dealerId, 'customer_id', customerId);
    return row;
  },
};
