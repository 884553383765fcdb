import type { Id } from '@/common/api/odata';
import { ClientEventsService } from '@/common/connections/client-events';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { controlSystemModel } from './control-system-model';

// The current system, for screens, menus, rights and services. Only this file changes it.

class Current {
  system = new controlSystemModel({});
  /** All systems that were opened, by panel. Work on one of them can continue while another is on the screen. */
  opened: Record<Id, controlSystemModel> = {};

  signedOut(): void {
    Object.assign(this, new Current());
  }
}
const state = service(Current);

export const current: Pick<Readonly<Current>, 'system'> = state;

export const systemOf = (panelId: Id): controlSystemModel | undefined =>
  sameId(state.system.id, panelId) ? state.system : state.opened[panelId];

/**
 * Makes a system the current one. Called by the router when a new screen opens, and after the first save of a new
 * system.
 */
export function enterSystem(system: controlSystemModel): void {
  state.system = system;
  if (system.id) state.opened[system.id] = system;
  UserService.setControlSystem(system);
  UserService.setProgramming(system.panel);
  noteConnected();
}

/** Called when a screen without a system opens. The record stays for the old screen until that is gone. */
export const leaveSystem = (): void => UserService.setControlSystem();

/** Updates whether the panel of the current system can be reached. */
export function noteConnected(): void {
  const { panel, id } = state.system;
  UserService.panelConnected = panel?.online === true && ClientEventsService.initialConnection.hasBeenEstablished(id);
}
