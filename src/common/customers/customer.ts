import { CustomerScoreAPI, type ScoreCriteria } from '@/common/api/customers';
import { createOnce } from '@/common/api/create-once';
import { HttpFailure, ignoreNotFound } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import { gatherPages, withProgress } from '@/common/api/notices';
import { type Id, quoted } from '@/common/api/odata';
import { asSaved } from '@/common/api/resource';
import { saveEdits } from '@/common/api/save-edits';
import type { CustomerRow } from '@/common/api/report-rows';
import { DealerODataAPI } from '@/common/api/reporting';
import { DealerV2API } from '@/common/api/dealers';
import { type Customer as CustomerRecord, CustomersV2API, DealerCustomersV2API } from '@/common/api/customers';
import { tellOpenRequests } from '@/common/field-work/open-requests';
import { holdPage } from '@/common/lib/hold-page';
import { liveRecord, updateFrom } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { noteRead } from '@/common/lib/record-edits';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { allPages } from '@/common/reports/dealer-lists';
import { mustStillHaveRight } from '@/common/session/still-may';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import { removeVendorDevice, ThirdPartyVideoService } from '@/common/video/third-party-video-service';

interface Fields extends CustomerRecord {
  /** The default customer for the methods that read users and systems. */
  customer_id: Id;
  /** Not created yet. */
  isNew: boolean;
  /** Why the cloud refused the last save, by field. */
  errors: Record<string, string[]>;
}
type Answer = { customer: CustomerRecord };
type Body = { customer: Partial<Fields> };

const WEIGHTS = {
  customer_age: 1,
  app_enabled: 3,
  app_users: 0.5,
  video_enabled: 1,
  zwave_enabled: 0.5,
  door_enabled: 0.5,
  cell_enabled: 3,
  video_verification: 0.5,
} satisfies Record<keyof ScoreCriteria, number>;

/** The customer of a dealer: a person or business that owns systems. */
export class Customer extends liveRecord<Fields>() {
  /**
   * Takes over a record if one is given. With an id, or with only a dealer for a new customer, it reads its record
   * itself.
   */
  constructor(customer?: Partial<Fields> | Id | false | null, dealerId?: Id | null) {
    super();
    if (typeof customer === 'object') this.extendMe(customer);
    else
      (customer ? this.get(customer) : this.new(dealerId)).catch((failure) =>
        log.error('The customer could not be read', failure),
      );
  }

  async get(customerID: Id, onProgress?: OnProgress): Promise<Answer> {
    const reading = withProgress(CustomersV2API.show({ customer_id: customerID }), onProgress);
    const listed = reading.then(({ customer }) => ({ customer_name: customer.name }));
    DashboardDataService.correct('customer', customerID, listed);
    const answer = await reading;
    this.extendMe({ ...answer.customer, isNew: false });
    noteRead(this);
    return answer;
  }

  async new(dealerId?: Id | null, onProgress?: OnProgress): Promise<{ customer: Partial<CustomerRecord> }> {
    const answer = await withProgress(DealerCustomersV2API.new({ dealer_id: dealerId }), onProgress);
    answer.customer.country = 'US';
    if (UserService.enabledCustomApp()) answer.customer.access_type = 'custom';
    this.extendMe({ ...answer.customer, isNew: true });
    return answer;
  }

  update(onProgress?: OnProgress): Promise<Answer> {
    return reporting(this, () => sendEdits(this), onProgress);
  }
  async create(onProgress?: OnProgress): Promise<Answer> {
    const { dealer_id } = this;
    const sent = copy(this.toJson().customer);
    const send = () =>
      createOnce(this, sent, {
        like: ['customer', dealer_id, sent.name, sent.email],
        create: (customer) => DealerCustomersV2API.create({ customer }, { dealer_id }),
        find: (before) => findLike(dealer_id!, before),
        update: ({ id }, before) => {
          this.id = id;
          noteRead(this, before);
          return sendEdits(this);
        },
      });
    const answer = await reporting(this, send, onProgress);
    updateFrom<Partial<Fields>>(this, answer.customer, sent);
    noteRead(this, answer.customer);
    countCustomer(dealer_id, 1);
    return answer;
  }

  /** Deletes the video devices of other makers first. If that fails, the customer is not deleted. */
  delete(onProgress?: OnProgress): Promise<unknown> {
    const { dealer_id } = UserService;
    return holdPage(async () => {
      // Deleted devices can't be restored. So first check that the user may delete the customer.
      const [systems = []] = await Promise.all([
        ignoreNotFound(this.getControlSystems(this.id)),
        mustStillHaveRight('canDeleteCustomers'),
      ]);
      const devices = await Promise.all(
        systems.map(({ control_system }) => ThirdPartyVideoService.getDevices(control_system.id!)),
      );
      await named(
        'Error deleting linked Video devices on customer’s systems',
        Promise.all(devices.flat().map(removeVendorDevice)),
      );
      const answer = await withProgress(CustomersV2API.destroy({ customer_id: this.id }), onProgress);
      DashboardDataService.forceDashboardReload();
      countCustomer(this.dealer_id, -1);
      void tellOpenRequests(
        dealer_id,
        systems.map(({ control_system }) => control_system.id!),
      );
      return answer;
    });
  }

  getUsers(customer_id: Id | null = this.customer_id ?? null, page?: number, size?: number, onProgress?: OnProgress) {
    return gatherPages((asked) => CustomersV2API.getUsers({ customer_id, ...asked }), page, size, onProgress);
  }
  getControlSystems(
    customer_id: Id | null = this.customer_id ?? null,
    page?: number,
    size?: number,
    onProgress?: OnProgress,
  ) {
    return gatherPages((asked) => CustomersV2API.getControlSystems({ customer_id, ...asked }), page, size, onProgress);
  }

  /** The probability that the customer stays with the dealer, from 0 to 10, and the reasons for it. */
  async getCustomerScore(customerId: Id): Promise<ScoreCriteria & { score: number }> {
    const { dealer_id } = UserService;
    const criteria = await CustomerScoreAPI.getScore({ dealer_id, customer_id: parseInt(String(customerId), 10) });
    const met = Object.entries(WEIGHTS).filter(([name]) => criteria[name as keyof ScoreCriteria]);
    return { ...criteria, score: met.reduce((sum, [, weight]) => sum + weight, 0) };
  }

  /** The body of a save. */
  toJson(): Body {
    return { customer: Object.fromEntries(Object.entries(this)) };
  }

  handleError(failure: unknown): void {
    const { errors } = ((failure instanceof HttpFailure && failure.data) || {}) as Partial<Fields>;
    if (errors) this.errors = { ...this.errors, ...errors };
  }

  extendMe(customer?: Partial<Fields> | null): void {
    Object.assign(this, customer);
  }
}

/**
 * Changes the known number of customers, as the reporting service learns of new and deleted ones only after a while.
 */
function countCustomer(dealer_id: Id | undefined, by: 1 | -1): void {
  const { dealerInfo } = UserService;
  if (sameId(dealerInfo?.id, dealer_id) && dealerInfo?.numberOfCustomers !== undefined)
    dealerInfo.numberOfCustomers += by;
}

async function sendEdits(customer: Customer): Promise<Answer> {
  const at = { customer_id: customer.id };
  const read = () => CustomersV2API.show(at);
  const saved = await saveEdits<Partial<Fields>, CustomerRecord>(`customer ${customer.id}`, customer, {
    read: async () => (await read()).customer,
    together: { what: 'address', fields: ['address1', 'address2', 'city', 'state_province', 'postal_code', 'country'] },
    write: async (next) => (await asSaved(CustomersV2API.update({ customer: next }, at), read)).customer,
  });
  return { customer: saved as CustomerRecord };
}

/**
 * Finds a customer with the same data. Asks the reporting service first, which is faster, and then the main service,
 * which knows new customers earlier.
 */
async function findLike(
  dealer_id: Id,
  { name, email, address1 }: Partial<Fields>,
): Promise<{ id: number } | undefined> {
  const isMade = (one: Partial<Fields> | CustomerRow) =>
    one.name === name && one.email === email && (one.address1 ?? '') === (address1 ?? '');
  const rows = await allPages(DealerODataAPI.getCustomers, dealer_id, { $filter: `name eq ${quoted(name!)}` });
  const known = rows.findLast(isMade);
  if (known) return known;
  const all = await gatherPages((page) => DealerV2API.index({ dealer_id, ...page }));
  return all.map(({ customer }) => customer).findLast(isMade);
}

/** Stores the messages of a refused save in the customer's `errors`. */
async function reporting(customer: Customer, send: () => Promise<Answer>, onProgress?: OnProgress): Promise<Answer> {
  // Drops the messages of the last try.
  delete customer.errors;
  try {
    const answer = await withProgress(send(), onProgress);
    DashboardDataService.forceDashboardReload();
    return answer;
  } catch (failure) {
    customer.handleError(failure);
    throw failure;
  }
}
