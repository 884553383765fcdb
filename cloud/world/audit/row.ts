import type { AuditRow } from '@/common/api/report-rows';
import type { World } from '../../core/world';
import { type Customer, customers } from '../people/customers';
import type { Login } from '../people/people';
import { type System, systems } from '../systems/systems';

/** A change, and the dealer whose business it is. */
export interface KeptAudit extends AuditRow {
  readonly dealer_id: number;
}

/** What is known of the place of a change, by id. */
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

/** The first hint counts, and the narrowest place tells the others. What is nowhere is left out. */
export function placeOf(world: World, ...hints: readonly Hint[]): Place {
  const first = (name: keyof Hint) => hints.map((hint) => hint[name]).find(Boolean);
  const system = world.of(systems).get(first('system'));
  const customer = world.of(customers).get(system?.customer_id ?? first('customer'));
  const dealer = customer?.dealer_id ?? Number(first('dealer'));
  return { ...(system && { system }), ...(customer && { customer }), ...(dealer && { dealer }) };
}

export interface Told extends Partial<AuditRow> {
  readonly event_type: string;
  readonly details?: object;
}

/** The record of a change, with all names as they are now: it outlives what it tells of. */
export const auditRow = (who: Login, at: number, place: Place, { details, ...told }: Told): KeptAudit => ({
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
  ...told,
});
