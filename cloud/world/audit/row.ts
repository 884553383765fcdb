import type { AuditRow } from '@/common/api/report-rows';
import type { World } from '../../core/world';
import { type Customer, customers } from '../people/customers';
import type { Login } from '../people/people';
import { type System, systems } from '../systems/systems';

/** A change, with the dealer to whom it belongs. */
export interface StoredAudit extends AuditRow {
  readonly dealer_id: number;
}

/** The known ids of the place where something was changed. */
export interface Hint {
  readonly system?: unknown;
  readonly customer?: unknown;
  readonly dealer?: unknown;
}
export interface Place {
  readonly system?: System;
  readonly customer?: Customer;
  readonly dealer?: number;
}

/**
 * Finds the place of a change. The first hint counts, and a system also tells its customer and dealer. Unknown places
 * are left out.
 */
export function placeOf(world: World, ...hints: readonly Hint[]): Place {
  const first = (name: keyof Hint) => hints.map((hint) => hint[name]).find(Boolean);
  const system = world.of(systems).get(first('system'));
  const customer = world.of(customers).get(system?.customer_id ?? first('customer'));
  const dealer = customer?.dealer_id ?? Number(first('dealer'));
  return { ...(system && { system }), ...(customer && { customer }), ...(dealer && { dealer }) };
}

export interface AuditFields extends Partial<AuditRow> {
  readonly event_type: string;
  readonly details?: object;
}

/**
 * The record of a change. It contains the names as they are now, because the records themselves may be deleted later.
 */
export const auditRow = (who: Login, at: number, place: Place, { details, ...fields }: AuditFields): StoredAudit => ({
  event_at: new Date(at).toISOString(),
  user_id: who.id,
  first_name: who.first_name,
  last_name: who.last_name,
  email: who.email,
  accessible_type: who.accessible_type,
  role: who.role,
  customer_id: place.customer?.id ?? null,
  customer_name: place.customer?.name ?? null,
  control_system: place.system?.id ?? null,
  control_system_name: place.system?.name ?? null,
  api: null,
  api_id: null,
  concept: null,
  concept_id: null,
  concept_item_name: null,
  action: null,
  event_data: details ? JSON.stringify(details) : null,
  dealer_id: place.dealer ?? who.accessible_id,
  ...fields,
});
