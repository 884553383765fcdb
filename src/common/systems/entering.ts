import { HttpFailure } from '@/common/api/http';
import { sameId } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import { ControlSystemsService } from './control-systems-service';

export const NEW = 'new';

/** What an address says of the system that its screen is about. */
export interface SystemParams {
  customer_id: string;
  control_system_id?: string;
  panel_id?: string;
}

/** Screens that are entered together stand on one load. */
let shared: { readonly change: typeof stateChange; readonly id: string; readonly load: Promise<unknown> } | undefined;

export function loadOnce(
  { control_system_id: id = NEW }: SystemParams,
  load: () => Promise<unknown>,
): Promise<unknown> {
  if (shared?.change !== stateChange || shared?.id !== id) shared = { change: stateChange, id, load: load() };
  return shared!.load;
}

/** An address may name things that are there, but do not belong together: nothing of one system shows under another. */
export function mustBelongTogether({ customer_id, control_system_id = NEW, panel_id }: SystemParams): void {
  const system = ControlSystemsService.currentControlSystem;
  const isIt = control_system_id === NEW ? system.isNew : sameId(system.id, control_system_id);
  const isItsPanel = panel_id === undefined || system.panels.some(({ id }) => sameId(id, panel_id));
  if (!isIt || !isItsPanel || !sameId(system.customer_id, customer_id)) throw new HttpFailure(404);
}
