import { ADDRESS } from '@/common/config/regions';
import { createOnce } from '@/common/api/create-once';
import { asSaved } from '@/common/api/resource';
import { saveEdits } from '@/common/api/save-edits';
import type { AutoProgrammingOrder } from '@/common/api/templates';
import { DealerSettingsAPI } from '@/common/api/dealers';
import type { OnProgress } from '@/common/api/job-service';
import { gatherPages, withProgress } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { type Dealer, type DealerBody, DealerInfoV2API, DealerV2API } from '@/common/api/dealers';
import { DealerUserAPI } from '@/common/api/people';
import type { CustomerListRow } from '@/common/api/report-rows';
import { DealerODataAPI } from '@/common/api/reporting';
import type { PanelEntry } from '@/common/api/systems';
import type { Integration } from '@/common/api/vendors';
import { PROPS } from '@/common/config/props';
import { IntegrationService } from '@/common/integrations/integration-service';
import { liveRecord } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { stateChange } from '@/common/router/current';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { allPages } from '@/common/reports/dealer-lists';
import type { OnRows } from '@/common/reports/odata-page-service';
import { CustomerReferralsService } from '@/common/store/customer-referrals-service';
import { Receiver } from '@/common/store/receiver';
import { toRaw } from 'vue';
import { settleMerged } from './dealer-secure-ids';

/** Which dealer it is: this one, the one of this customer, or "new" for one that does not exist yet. */
export interface DealerKeys {
  readonly dealer_id?: Id | null;
  readonly customer_id?: Id | null;
}

/** One of the dealer's people, as an entry of a list to choose from. */
export interface PersonEntry {
  /** The id of the person, not of the login. */
  id: number;
  email: string;
  first_name: string;
  last_name: string;
  display: string;
}

interface Fields extends Omit<Dealer, 'receiver_configurations'> {
  dealer_id: number;
  receiver_configurations: Receiver[];
  /** Not created yet. */
  isNew: boolean;
  numberOfCustomers: number;
  numberOfOpenReferrals: number;
  integrations: Integration[];
  integrationsEnabled: boolean;
  sedonaIntegrationEnabled: boolean;
}

const LISTS = ['receiver_configurations', 'master_identifiers', 'customer_app_details'] as const;

const LOGO_FOLDERS: Readonly<Record<string, string>> = { dark: 'dark_type' };
const LOGO_SIZES: Readonly<Record<string, string>> = { header: '240x72', thumb: '100x100' };

/** Every dealer has two receivers, even if they are not stored yet. */
const receiversOf = (stored: Dealer['receiver_configurations'] = [], dealerId?: number) =>
  [1, 2].map((number) => new Receiver(stored.find((one) => one.number === number) ?? { number }, dealerId));
const withReceivers = (dealer: Dealer): Partial<Fields> => ({
  ...dealer,
  receiver_configurations: receiversOf(dealer.receiver_configurations, dealer.id),
});

/** The dealer's id, also if the dealer was never loaded. */
function knownId({ id, initKeys }: Pick<DealerService, 'id' | 'initKeys'>): Id {
  const known = id || initKeys.dealer_id;
  if (!known) throw false;
  return known;
}

function fill(record: DealerService, dealer: Dealer): void {
  Object.assign(record, withReceivers(dealer), { initKeys: { dealer_id: dealer.id } });
  noteRead(record);
}

/** For each dealer record, the screen for which it was read. */
const readFor = new WeakMap<object, unknown>();

/**
 * A dealer: its record, and the calls that concern it. `new DealerService({ dealer_id: 741 })` reads nothing; `get`
 * fills in the record. Calls for a single panel need only the id.
 */
export class DealerService extends liveRecord<Fields>() {
  initKeys: DealerKeys;

  constructor(initKeys: DealerKeys = {}) {
    super();
    this.initKeys = initKeys;
  }

  // The record

  async get(): Promise<{ dealer: Partial<Dealer> }> {
    const { dealer_id, customer_id } = this.initKeys;
    if (dealer_id === 'new') return this.new();
    if (!dealer_id && !customer_id) throw new Error('Nothing says which dealer to load');
    const answer = await (dealer_id ? this.getDealerFromDealerID(dealer_id) : this.getDealerFromCustomer(customer_id!));
    fill(this, answer.dealer);
    readFor.set(toRaw(this), stateChange);
    return answer;
  }

  /** Reads the record again, and the numbers that the menu shows of it. */
  async refresh(): Promise<void> {
    const { numberOfCustomers, numberOfOpenReferrals } = this;
    await Promise.all([
      this.get(),
      numberOfCustomers !== undefined && this.getCustomerCount(),
      numberOfOpenReferrals !== undefined && this.getReferralsCount(),
    ]);
  }

  /**
   * Fills in a screen's own record. If the current dealer's record was read to open this screen, it is copied instead
   * of read again.
   */
  async open(inContext?: DealerService | null): Promise<void> {
    const known = inContext && sameId(inContext.id, this.initKeys.dealer_id) ? toRaw(inContext) : undefined;
    if (known && stateChange && readFor.get(known) === stateChange) {
      readFor.delete(known);
      fill(this, lastRead(known) as Dealer);
    } else await this.get();
  }

  async new(onProgress?: OnProgress): Promise<{ dealer: Partial<Dealer> }> {
    const answer = await withProgress(DealerV2API.new(), onProgress);
    Object.assign(this, answer.dealer, { isNew: true });
    noteRead(this);
    return answer;
  }

  async create(onProgress?: OnProgress): Promise<{ dealer: Dealer }> {
    const body = this.prepareNewDealerForVLAPI(this.toJson());
    const { name } = body.dealer;
    const creating = createOnce(this, body, {
      like: ['dealer', name],
      create: () => DealerV2API.create(body, { dealer_id: this.dealer_id || undefined }),
      find: async ({ dealer }) =>
        (await gatherPages((page) => DealerV2API.indexDealers(page))).find(
          (one) => one.dealer.name === dealer.name && one.dealer.dealer_code === dealer.dealer_code,
        ),
      update: ({ dealer: { id } }) =>
        asSaved(DealerV2API.update(body, { dealer_id: id }), () => this.getDealerFromDealerID(id)),
    });
    const answer = await withProgress(creating, onProgress);
    // From now on this is an existing dealer, also for the next save.
    Object.assign(this, answer.dealer, { isNew: false, initKeys: { dealer_id: answer.dealer.id } });
    noteRead(this);
    return answer;
  }

  /** Saves the dealer and reads it again. If only the reading fails, the save still counts as done. */
  async updateDealer(): Promise<{ dealer: Partial<Dealer> }> {
    const { id } = this;
    const read = async () => withReceivers((await this.getDealerFromDealerID(id!)).dealer);
    const dealer = await saveEdits<Partial<Fields>, Partial<Fields>>(`dealer ${id}`, this, {
      read,
      together: { what: 'address', fields: ADDRESS },
      finish(next, now) {
        settleMerged(next.master_identifiers ?? [], now.master_identifiers ?? []);
        return next;
      },
      write: async (next) => {
        await DealerV2API.update(this.toJson(next), { dealer_id: id });
        return read().catch((failure) => {
          log.error('The saved dealer could not be read again', failure);
          return withReceivers(next as Dealer);
        });
      },
    });
    return { dealer: dealer as Partial<Dealer> };
  }

  /** The cloud refuses a new dealer with receivers, and one with app details but no app of its own. */
  prepareNewDealerForVLAPI({ dealer }: DealerBody): DealerBody {
    if (!this.isNew) return { dealer };
    const { receiver_configurations_attributes: _, customer_app_details_attributes: apps, ...rest } = dealer;
    return { dealer: this.custom_app ? { ...rest, customer_app_details_attributes: apps } : rest };
  }

  /** The body of a save. The cloud expects the lists under other names, `..._attributes`. */
  toJson(fields: object = this): DealerBody {
    const dealer: Record<string, unknown> = { ...fields };
    for (const list of LISTS) {
      if (dealer[list]) dealer[`${list}_attributes`] = dealer[list];
      delete dealer[list];
    }
    return { dealer };
  }

  parseDealerReceivers(receivers?: Dealer['receiver_configurations']): void {
    this.receiver_configurations = receiversOf(receivers, this.id);
  }

  getDealerFromDealerID(dealerID: Id, onProgress?: OnProgress): Promise<{ dealer: Dealer }> {
    return withProgress(DealerV2API.show({ dealer_id: dealerID }), onProgress);
  }
  getDealerFromCustomer(customerID: Id, onProgress?: OnProgress): Promise<{ dealer: Dealer }> {
    return withProgress(DealerInfoV2API.get({ customer_id: customerID }), onProgress);
  }
  /** All dealers that the signed-in user may open. */
  getDealersForUser(onProgress?: OnProgress): Promise<{ dealer: Dealer }[]> {
    return withProgress(DealerV2API.indexDealers(), onProgress);
  }

  getDealerLogo(imgType = 'light', imgSize = 'mobile'): string {
    const folder = LOGO_FOLDERS[imgType] ?? 'light_type';
    const size = LOGO_SIZES[imgSize] ?? '240x100';
    return `${PROPS.imageApiUrl}/Uploads/dealer_logos/${this.id}/${folder}/${this.id}_${size}.png`;
  }

  // Its people and customers

  getPersonnel(dealerId?: Id | null, firstPage?: number, pageSize?: number, onProgress?: OnProgress) {
    return gatherPages(
      (page) => DealerUserAPI.getUsers({ dealer_id: dealerId ?? this.id, ...page }),
      firstPage,
      pageSize,
      onProgress,
    );
  }
  async getPersonnelNames(...asked: Parameters<DealerService['getPersonnel']>): Promise<PersonEntry[]> {
    const personnel = await this.getPersonnel(...asked);
    return personnel.map(({ user: { person_id: id, email, first_name, last_name } }) => {
      const display = first_name && last_name ? `${first_name} ${last_name}` : email;
      return { id, email, first_name, last_name, display };
    });
  }

  async getDealerCustomerList(onRows?: OnRows<CustomerListRow>): Promise<{ customer: CustomerListRow }[]> {
    const rows = await allPages(DealerODataAPI.getDetailedCustomers, this.id!, undefined, onRows);
    return rows.map((customer) => ({ customer }));
  }
  getDealersUsersList() {
    return DashboardDataService.getDealersCustomerUsers(this.id!);
  }

  async getCustomerCount(): Promise<number | undefined> {
    this.numberOfCustomers = await DashboardDataService.getNumberOfCustomersForDealer(knownId(this));
    return this.numberOfCustomers;
  }
  async getReferralsCount(): Promise<{ unredeemed: number }> {
    const counts = await CustomerReferralsService.getCustomerReferralsCount(knownId(this));
    this.numberOfOpenReferrals = counts.unredeemed;
    return counts;
  }

  /** Never rejects: after a failure the dealer counts as having no integrations. */
  async getDealerIntegrations(dealerId: Id): Promise<Integration[] | undefined> {
    this.integrationsEnabled = this.sedonaIntegrationEnabled = false;
    try {
      this.integrations = await IntegrationService.getAllDealerIntegrations(dealerId);
    } catch (failure) {
      log.error('The integrations of the dealer could not be read', failure);
      return undefined;
    }
    const active = this.integrations.filter(({ Active }) => Active);
    this.integrationsEnabled = active.length > 0;
    this.sedonaIntegrationEnabled = active.some(({ ServiceType }) => ServiceType?.toLowerCase() === 'sedona');
    return this.integrations;
  }

  // What it does for one panel

  /** The first free account number from `nextNumber` on. */
  async getNextAccountNumber(nextNumber: number | string) {
    return DealerSettingsAPI.nextAccountNumber({ dealer_id: knownId(this), id: nextNumber });
  }

  /** Makes the cloud program the panel with the dealer's template of that name. */
  async submitAutoProgramming(panel: PanelEntry, selectedDefault?: string, useAutoProgramTiming = false) {
    const dealer_id = knownId(this);
    const order: AutoProgrammingOrder = {
      Active: true,
      DealerId: Number(dealer_id),
      ItemType: 'panel',
      SerialNumber: panel.serial_number,
      HardwareModel: panel.hardware_model,
      CommunicationType: panel.comm_type,
      PanelId: panel.id,
      OrderType: useAutoProgramTiming ? 'AUTO' : 'INV',
      Status: 'new',
      TemplateName: selectedDefault,
    };
    return DealerSettingsAPI.submitAutoProg(order, { dealer_id });
  }
  async getAutoProgStatus(panel_id: Id) {
    return DealerSettingsAPI.checkAutoProg({ dealer_id: knownId(this), id: panel_id });
  }

  /** Rejects unless the panel is connected over the network. */
  async checkSnapwireStatus(panel_serial_number: string) {
    return DealerSettingsAPI.checkSnapwire({ dealer_id: knownId(this), id: panel_serial_number });
  }
  /** Rejects unless the panel's cellular modem has checked in. */
  async checkModemStatus(panel_id: Id) {
    return DealerSettingsAPI.checkModemStatus({ dealer_id: knownId(this), id: panel_id });
  }
}
