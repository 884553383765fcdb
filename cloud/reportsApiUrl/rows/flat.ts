/*
 * Builds the wide rows in which a system, its customer and its panel stand side by side, so that a
 * list or a map needs no related records. placeFields gives the part that all three kinds of row
 * share, and each kind adds its own fields around it. The functions only shape what they are
 * given: which systems and events get a row is decided by the caller.
 */
import type { Customer } from '@/common/api/customers';
import type { CustomerListRow, MapRow, ReportEventRow, TroubleFlags } from '@/common/api/report-rows';
import { EVENT_TYPES, type PanelEvent, troubles } from '../../world/systems/events';
import { carrierOf } from '../../world/sims/sim-numbers';
import { isCellular, type System } from '../../world/systems/systems';
import type { Related } from './related';

/** The fields of a system and its panel that lists of all kinds contain. */
function placeFields(system: System) {
  // Only the first panel counts. If the system has none, `panel` is undefined and all the panel
  // fields become null, but the row itself stays. The id of the panel is that of the system, so it
  // too must depend on whether a panel exists. The software version is stored as text and leaves
  // as a number: '201' becomes 201, while an empty text becomes null and not 0.
  const [panel] = system.panels;
  return {
    control_system_id: system.id,
    control_system_name: system.name,
    control_system_address_1: system.address_1,
    control_system_address_2: system.address_2,
    control_system_city: system.city,
    control_system_state: system.state,
    control_system_postal_code: system.postal_code,
    control_system_country: system.country,
    control_system_created_at: system.created_at,
    panel_id: panel ? system.id : null,
    panel_account_prefix: panel?.account_prefix ?? null,
    panel_account_number: panel?.account_number ?? null,
    panel_hardware_model: panel?.hardware_model ?? null,
    panel_hardware_model_name: panel?.hardware_model_name ?? null,
    panel_software_version: panel?.software_version ? Number(panel.software_version) : null,
    panel_software_version_modifier: panel?.software_version_modifier ?? null,
    panel_software_date: panel?.software_date ?? null,
    panel_comm_type: panel?.comm_type ?? null,
    panel_comm_address: panel?.comm_address ?? null,
    panel_country_code: panel?.country_code ?? null,
    panel_serial_number: panel?.serial_number ?? null,
    panel_arming_system: panel?.arming_system ?? null,
    panel_last_connected_at: panel?.last_connected_at ?? null,
  };
}

/** A row for each system, with its customer, its panel and its end-user app. */
export const customerListRow = (customer: Customer, system: System): CustomerListRow => ({
  customer_id: customer.id,
  customer_dealer_id: customer.dealer_id,
  customer_name: customer.name,
  customer_dealer_account: customer.dealer_account,
  customer_email: customer.email,
  customer_address1: customer.address1,
  customer_address2: customer.address2,
  customer_city: customer.city,
  customer_state_province: customer.state_province,
  customer_postal_code: customer.postal_code,
  customer_country: customer.country,
  ...placeFields(system),
  services_manager_full_app_enabled: system.services_manager.full_app_enabled,
  services_manager_arming_app_enabled: system.services_manager.arming_app_enabled,
  services_manager_zwave_node_edit_enabled: system.services_manager.zwave_node_edit_enabled,
});

/** A row for each system, as the dealer's map and lists show it. */
export function mapRow(customer: Customer, system: System, flags: TroubleFlags): MapRow {
  const { panels, services_manager: services, known } = system;
  // Some fields of the panel appear twice in the row, with the prefix `panel_` from placeFields
  // and without it, so a change to one must be made to the other. The carrier is derived from the
  // SIM, and only for a cellular panel: one that reports over the network gets null, even if it
  // still has a SIM.
  const [panel] = panels;
  return {
    dealer_id: customer.dealer_id,
    customer_id: customer.id,
    customer_name: customer.name,
    customer_dealer_account: customer.dealer_account,
    ...placeFields(system),
    postal_code: system.postal_code,
    created_at: system.created_at,
    latitude: known.position?.latitude ?? null,
    longitude: known.position?.longitude ?? null,
    account_number: panel?.account_number ?? null,
    hardware_model: panel?.hardware_model ?? null,
    hardware_model_name: panel?.hardware_model_name ?? null,
    comm_type: panel?.comm_type ?? null,
    sim_identifier: panel?.sim_identifier ?? null,
    carrier: panel && isCellular(panel) ? carrierOf(panel.sim) : null,
    services_manager_full_app_enabled: services.full_app_enabled,
    services_manager_arming_app_enabled: services.arming_app_enabled,
    ...flags,
  };
}

/**
 * Gives a function that tells the flags of one system. It works from the events and the time of
 * the same Related, so that the flags match the other rows of the report. Call it once for a list
 * and reuse the result.
 */
export const flagsOf = (related: Related) => troubles(related.source.events, related.now);

/** A row for each event, with what it refers to and where it happened. */
export function eventRow(related: Related, event: PanelEvent): ReportEventRow & Record<string, unknown> {
  // The system must exist. The list of a dealer ensures this, as it takes only events whose
  // panel_id is the id of one of the dealer's systems.
  const system = related.source.systems.get(event.panel_id)!;
  const customer = related.customerOf(system);
  // The kind of an event decides its subcategory, so these four fields come from the table and are
  // not stored with the event.
  const type = EVENT_TYPES[event.kind];
  return {
    event_id: event.id,
    event_message: event.message,
    event_history_message: event.message,
    event_event_at: event.event_at,
    event_created_at: event.created_at,
    event_detail_area_number: event.area,
    event_detail_device_number: null,
    event_detail_output_number: null,
    event_detail_user_number: event.user,
    event_detail_zone_number: event.zone,
    subcategory: type.subcategory,
    subcategory_id: type.id,
    subcategory_display_name: type.name,
    subcategory_group: type.group,
    customer_name: customer.name,
    customer_email: customer.email,
    ...placeFields(system),
  };
}
