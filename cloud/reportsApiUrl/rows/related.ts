/*
 * Turns stored records into the rows of the reporting service and links them to each other. The
 * constructor goes once through systems, logins, former staff and events and builds maps by id, so
 * that a row finds its relations without a new search. Rows refer to each other through functions,
 * for example from a customer to its systems and back. An instance fits one source and one moment,
 * and does not notice records that are added to the source later.
 */
import type { Customer } from '@/common/api/customers';
import type { Dealer } from '@/common/api/dealers';
import type {
  CustomerRow,
  CustomerUserRow,
  DealerRow,
  EventHistoryRow,
  EventRow,
  PanelRow,
  PersonUserRow,
  SystemRow,
  UserRow,
} from '@/common/api/report-rows';
import type { VideoDevice } from '@/common/api/video';
import { weakestSignal } from '../../world/panels/statistics';
import { EVENT_TYPES, type PanelEvent } from '../../world/systems/events';
import type { Login } from '../../world/people/people';
import { isCellular, lastHold, type System } from '../../world/systems/systems';
import type { VendorDevice } from '../../world/video/video';
import type { Source } from './copy';

const fullName = (person: Login | undefined) => (person ? `${person.first_name} ${person.last_name}` : null);
/**
 * Number(null) would be 0, so null is passed on as it is.
 */
const numberOf = (text: string | null) => (text === null ? null : Number(text));

/**
 * Starts a list at the first row of a key and extends it after that.
 */
function append<Row>(lists: Map<number, Row[]>, key: number, row: Row): void {
  const list = lists.get(key);
  if (list) list.push(row);
  else lists.set(key, [row]);
}

/** A row for the query engine. Its related records are functions, so that only those that are asked for are created. */
type Made<Row> = {
  /**
   * `-?` makes optional relations required. A field with a list becomes a function that gives a
   * list, one with an object a function that gives an object, and a plain field such as `string |
   * null` keeps its type.
   */
  [Name in keyof Row]-?: Exclude<Row[Name], undefined> extends readonly unknown[]
    ? () => object[]
    : Exclude<Row[Name], undefined> extends object
      ? () => object
      : Row[Name];
};

/** The records of the reporting service, which writes some names of fields differently. */
export class Related {
  readonly source: Source;
  /**
   * The same time is used for all rows, so that times derived from it agree within one answer.
   */
  readonly now: number;
  readonly #systems = new Map<number, System[]>();
  /**
   * The logins that may use each panel, by the id of the panel. It stays empty until #usersOf is
   * first called.
   */
  readonly #permitted = new Map<number, Login[]>();
  /**
   * Present and former staff by the id of the person, to name the installer and the seller of a
   * system.
   */
  readonly #personnel = new Map<number, Login>();
  /** The first login of each person. */
  readonly #primary = new Map<number, Login>();
  /**
   * The panels with at least one event of a poor signal.
   */
  readonly #weak = new Set<number>();

  constructor(source: Source, now: number) {
    this.source = source;
    this.now = now;
    for (const system of source.systems) append(this.#systems, system.customer_id, system);
    // Former staff go in first, so that a present login of the same person replaces the old one.
    for (const login of source.formerStaff) this.#personnel.set(login.person_id, login);
    for (const login of source.logins) {
      if (login.accessible_type === 'Dealer') this.#personnel.set(login.person_id, login);
      if (!login.hidden) this.#primary.set(login.person_id, login);
    }
    for (const { kind, panel_id } of source.events) if (kind === 'poorSignal') this.#weak.add(panel_id);
  }

  systemsOf(customerId: number): System[] {
    // A customer without systems gets an empty list, so callers can map it without a check.
    return this.#systems.get(customerId) ?? [];
  }
  customerOf(system: System): Customer {
    // Relies on each system having its customer in the same source.
    return this.source.customers.get(system.customer_id)!;
  }
  #usersOf(panelId: number): Login[] {
    // Built at the first call, since few queries ask for the users of a panel. An empty map counts
    // as not yet built; if there are no permissions at all, the loop runs again and does nothing.
    if (!this.#permitted.size)
      for (const { panel_id, user_id } of this.source.permissions) {
        const user = this.source.logins.get(user_id);
        // A permission whose login is gone is skipped.
        if (user) append(this.#permitted, panel_id, user);
      }
    return this.#permitted.get(panelId) ?? [];
  }

  /**
   * This and the functions below are arrow functions in fields, so they keep their `this` when
   * they are passed bare to `map` or taken out of the instance, as the lists do.
   */
  dealer = (dealer: Dealer): DealerRow => ({
    id: dealer.id,
    parent_id: dealer.parent_id,
    name: dealer.name,
    company_name: dealer.company_name,
    dealer_code: dealer.dealer_code,
    cms_account_number: dealer.cms_account_number,
  });

  customer = (customer: Customer): Made<CustomerRow> => ({
    ...customer,
    phone2: null,
    // It must stay a function: a system leads back to its customer, so building both at once would
    // never end.
    control_systems: () => this.systemsOf(customer.id).map(this.system),
  });

  system = (system: System): Made<SystemRow> => {
    // The id may be null. The map then finds nobody, and the name and the address become null.
    const installer = this.#personnel.get(system.primary_installer_id!);
    const seller = this.#personnel.get(system.sales_person_id!);
    return {
      id: system.id,
      customer_id: system.customer_id,
      name: system.name,
      address_1: system.address_1,
      address_2: system.address_2,
      city: system.city,
      state: system.state,
      postal_code: system.postal_code,
      country: system.country,
      billing_information: system.billing_information,
      created_at: system.created_at,
      installed_at: system.installed_at,
      installation_type: system.installation_type,
      primary_installer_id: system.primary_installer_id,
      primary_installer_full_name: fullName(installer),
      primary_installer_email_address: installer?.email ?? null,
      sales_person_id: system.sales_person_id,
      sales_person_full_name: fullName(seller),
      sales_person_email_address: seller?.email ?? null,
      customer: () => this.customer(this.customerOf(system)),
      panels: () => this.panels(system),
      services_managers: () => [system.services_manager],
    };
  };

  /** A system's panel, if it has one. */
  panels = (system: System): Made<PanelRow>[] =>
    system.panels.map((panel) => ({
      id: system.id,
      control_system_id: system.id,
      name: panel.name,
      account_prefix: panel.account_prefix,
      account_number: panel.account_number,
      hardware_model: panel.hardware_model,
      hardware_model_name: panel.hardware_model_name,
      software_version: numberOf(panel.software_version),
      software_version_modifier: panel.software_version_modifier,
      software_date: panel.software_date,
      comm_type: panel.comm_type,
      comm_address: panel.comm_address,
      country_code: panel.country_code,
      sim_identifier: panel.sim_identifier,
      arming_system: panel.arming_system,
      serial_number: panel.serial_number,
      online: panel.online,
      last_connected_at: panel.last_connected_at,
      last_hold_at: lastHold(system, this.now),
      created_at: system.created_at,
      // The panel shares its id with the system, which is why both `id` and `control_system_id`
      // above are the system's.
      control_system: () => this.system(system),
      panel_users: () => this.#usersOf(system.id).map(this.user),
      // Holds at most one entry, and none unless the panel is cellular and has an arming system.
      // Whether the panel ever reported a poor signal goes into the value.
      panel_statistics: () =>
        isCellular(panel) && panel.arming_system
          ? [
              {
                panel_id: system.id,
                weakest_cell_signal: weakestSignal(system.id, this.#weak.has(system.id)),
                created_at: lastHold(system, this.now),
              },
            ]
          : [],
    }));

  user = (user: Login): UserRow => ({
    id: user.id,
    email: user.email,
    first_name: user.first_name,
    last_name: user.last_name,
    person_id: user.person_id,
    accessible_type: user.accessible_type,
    accessible_id: user.accessible_id,
    role: user.role,
    locked_at: user.locked_at,
    hidden: user.hidden,
    last_sign_in_at: user.last_sign_in_at,
  });

  /** An app user, who belongs to a customer. */
  customerUser = (user: Login): Made<CustomerUserRow> => {
    // The type is dropped and accessible_id is renamed to customer_id, which is right only for
    // logins of customers. Call this for no others.
    const { accessible_type: _, accessible_id: customer_id, ...fields } = this.user(user);
    return {
      ...fields,
      customer_id,
      app_used_at: user.last_sign_in_at,
      // Sign-ins are not counted, so this number is made up.
      sign_in_count: user.last_sign_in_at ? 1 + (user.id % 50) : 0,
      customer: () => this.customer(this.source.customers.get(customer_id)!),
    };
  };

  /** A login together with the person who owns it. */
  personUser = (user: Login): PersonUserRow => {
    // The data of the person comes first, and that of the login fills in where the person or a
    // field is missing.
    const person = this.source.persons.get(user.person_id);
    // Looked up only for logins of customers, because the id of a dealer could be taken for that
    // of a customer.
    const customer = user.accessible_type === 'Customer' ? this.source.customers.get(user.accessible_id) : undefined;
    return {
      user_id: user.id,
      user_role: user.role,
      user_hidden: user.hidden,
      user_last_sign_in_at: user.last_sign_in_at,
      user_accessible_type: user.accessible_type,
      customer_id: customer?.id ?? null,
      customer_name: customer?.name ?? null,
      person_id: user.person_id,
      person_email_address: person?.email_address ?? user.email,
      person_first_name: person?.first_name ?? user.first_name,
      person_last_name: person?.last_name ?? user.last_name,
      person_primary_login_locked: Boolean(this.#primary.get(user.person_id)?.locked_at),
    };
  };

  device = (device: VideoDevice | VendorDevice) => ({
    ...device,
    // The system must exist when this is called. The lists ensure it, as they leave out devices
    // without a system that the caller may open.
    control_system: () => this.system(this.source.systems.get(device.control_system_id)!),
  });

  event = (event: PanelEvent): Made<EventRow> => {
    const type = EVENT_TYPES[event.kind];
    return {
      id: event.id,
      panel_id: event.panel_id,
      message: event.message,
      subcategory: type.subcategory,
      subcategory_id: type.id,
      event_at: event.event_at,
      created_at: event.created_at,
      // The group is a property of the kind of event, wrapped in an object because it is addressed
      // as a related record.
      event_group: () => ({ group: type.group }),
    };
  };

  eventHistory = (event: PanelEvent): Made<EventHistoryRow> => ({
    id: event.id,
    message: event.message,
    created_at: event.created_at,
    updated_at: event.created_at,
    // The history is made from the event itself, so both have the same id, and the time of the
    // last update is that of creation.
    _event: () => this.event(event),
    // Gives a single record and not a list, as an event belongs to one panel.
    panel: () => this.panels(this.source.systems.get(event.panel_id)!)[0],
  });
}
