import type { Id } from '@/common/api/odata';
import { ClientEventsService } from '@/common/connections/client-events';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { controlSystemModel } from './control-system-model';

// What "the current system" means for screens, menus, rights and services that are given no other. Written here alone.

class Current {
  system = new controlSystemModel({});
  /** Those that were opened, by panel: work on one goes on while another is on the screen. */
  opened: Record<Id, controlSystemModel> = {};

  signedOut(): void {
    Object.assign(this, new Current());
  }
}
const held = service(Current);

export const current: Pick<Readonly<Current>, 'system'> = held;

export const systemOf = (panelId: Id): controlSystemModel | undefined =>
  sameId(held.system.id, panelId) ? held.system : held.opened[panelId];

/** For the router, as its screen takes its place, and for a new one after its first save. */
export function enterSystem(system: controlSystemModel): void {
  held.system = system;
  if (system.id) held.opened[system.id] = system;
  UserService.setControlSystem(system);
  UserService.setProgramming(system.panel);
  noteConnected();
}

/** None is in context. What its screens show stays until the next one takes their place. */
export const leaveSystem = (): void => UserService.setControlSystem();

/** Whether the panel of the current system can be reached. */
export function noteConnected(): void {
  const { panel, id } = held.system;
  UserService.panelConnected = panel?.online === true && ClientEventsService.initialConnection.hasBeenEstablished(id);
}
