/*
 * Makes the lists that are addressed under one dealer. dealerList looks the name up in LISTS and
 * gives that entry a new DealerReport, which finds the dealer's customers in the source and,
 * through them, the systems, app users and events. Except for the two counts of panels, the entry
 * then shapes these records into rows with the functions of Related or flat.ts.
 */
import type { Dealer } from '@/common/api/dealers';
import type { Caller } from '../../access/caller';
import type { PanelEvent } from '../../world/systems/events';
import type { System } from '../../world/systems/systems';
import { customerListRow, eventRow, flagsOf, mapRow } from './flat';
import type { Related } from './related';

/** What the reporting service knows of one dealer. */
class DealerReport {
  readonly related: Related;
  readonly #id: number;
  readonly #caller: Caller;

  constructor(related: Related, dealer: Dealer, caller: Caller) {
    this.related = related;
    this.#id = dealer.id;
    this.#caller = caller;
  }

  /**
   * The getters filter the source anew at each access, so read one once and keep the result when
   * it is needed in a loop.
   */
  get customers() {
    return this.related.source.customers.filter(({ dealer_id }) => dealer_id === this.#id);
  }
  get systems(): System[] {
    return this.customers.flatMap(({ id }) => this.related.systemsOf(id));
  }
  get personnel() {
    const { logins } = this.related.source;
    // accessible_id is the id of a dealer or of a customer, depending on accessible_type, so
    // neither field is enough alone.
    return logins.filter((login) => login.accessible_type === 'Dealer' && login.accessible_id === this.#id);
  }
  get appUsers() {
    const own = new Set(this.customers.map(({ id }) => id));
    const { logins } = this.related.source;
    return logins.filter((login) => login.accessible_type === 'Customer' && own.has(login.accessible_id));
  }
  /**
   * The ids of the dealer's systems that this caller may open. Events and video devices are
   * limited to them.
   */
  get #opened(): Set<number> {
    return new Set(this.systems.map(({ id }) => id).filter((id) => this.#caller.opens(id)));
  }
  of<Row extends { control_system_id: number }>(rows: Iterable<Row>): Row[] {
    const own = this.#opened;
    return [...rows].filter((row) => own.has(row.control_system_id));
  }
  get events(): PanelEvent[] {
    const own = this.#opened;
    // The panel_id of an event can be looked up among the ids of systems, because a panel has the
    // id of its system.
    const theirs = this.related.source.events.filter(({ panel_id }) => own.has(panel_id));
    // The newest first, as a caller who reads a hundred wants the latest.
    return theirs.sort((a, b) => b.created_at.localeCompare(a.created_at));
  }
  /**
   * Panels of the models A, A and null give two rows, A with 2 and null with 1. A system without a
   * panel adds nothing.
   */
  countBy(field: 'hardware_model' | 'comm_type') {
    const counts = new Map<string | null, number>();
    for (const { panels } of this.systems)
      for (const panel of panels) counts.set(panel[field], (counts.get(panel[field]) ?? 0) + 1);
    return [...counts].map(([value, count]) => ({ [field]: value, count }));
  }
}

type Lister = (dealer: DealerReport) => object[];

/**
 * There is one row for each system, so a customer with two systems appears twice and one with none
 * is left out.
 */
const customerList: Lister = ({ systems, related }) =>
  systems.map((system) => customerListRow(related.customerOf(system), system));

/** The lists of one dealer, by their names after `dealers(741)/`. */
const LISTS: Readonly<Record<string, Lister>> = {
  // The getters can be taken apart in the parameter, since they are read from the report itself.
  // countBy and of need their `this`, so the entries below call them on the dealer.
  customers: ({ customers, related }) => customers.map(related.customer),
  dealer_users: ({ personnel, related }) => personnel.map(related.user),
  'hv.GetControlSystems': ({ systems, related }) => systems.map(related.system),
  'hv.GetPanels': ({ systems, related }) => systems.flatMap(related.panels),
  'hv.GetCustomerUsers': ({ appUsers, related }) => appUsers.map(related.customerUser),
  'hv.GetPersonUsers': ({ personnel, appUsers, related }) => [...personnel, ...appUsers].map(related.personUser),
  'hv.GetCustomerList': customerList,
  'hv.GetDetailedCustomerList': customerList,
  'hv.GetDetailedPanelMapData': ({ systems, related }) => {
    // The events are handed over once for the whole list, and the function that comes back is then
    // asked for each system.
    const flags = flagsOf(related);
    return systems.map((system) => mapRow(related.customerOf(system), system, flags(system)));
  },
  'hv.GetPanelCountByModel': (dealer) => dealer.countBy('hardware_model'),
  'hv.GetPanelCountByConnectionType': (dealer) => dealer.countBy('comm_type'),
  'hv.GetEvents': ({ events, related }) => events.map(related.event),
  'hv.GetEventHistories': ({ events, related }) => events.map(related.eventHistory),
  'hv.GetReportEvents': ({ events, related }) => events.map((event) => eventRow(related, event)),
  'hv.GetVideoDevices': (dealer) => dealer.of(dealer.related.source.videoDevices).map(dealer.related.device),
  'hv.GetThirdPartyVideoDevices': (dealer) => dealer.of(dealer.related.source.vendorDevices).map(dealer.related.device),
};

/** Undefined if the service has no such list. */
export function dealerList(related: Related, dealer: Dealer, caller: Caller, name: string): object[] | undefined {
  // Only the table's own keys count, so a name such as 'toString' is unknown and not an inherited
  // function.
  return Object.hasOwn(LISTS, name) ? LISTS[name](new DealerReport(related, dealer, caller)) : undefined;
}
