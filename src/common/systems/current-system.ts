import type { DealerService } from '@/common/customers/dealer-service';
import { service } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { ClientEventsService } from '@/common/connections/client-events';
import { controlSystemModel } from './control-system-model';

// What "the current system" means for screens, menus, rights and services that are given no other. Written here alone.

class Current {
  system = new controlSystemModel({});
  dealer?: DealerService;

  signedOut(): void {
    Object.assign(this, new Current(), { dealer: undefined });
  }
}
const held = service(Current);

export const current: Readonly<Current> = held;

/** Its dealer and customer are in context already. */
export function enterSystem(system: controlSystemModel): void {
  held.system = system;
  held.dealer = UserService.dealerInfo;
  UserService.setControlSystem(system);
  UserService.setProgramming(system.panel);
  UserService.customer_id = system.customer_id;
  UserService.control_system_id = system.control_system_id;
  UserService.panel_id = system.panel?.id ?? undefined;
  noteConnected();
}

/** None is in context. What its screens show stays until the next one takes their place. */
export function leaveSystem(): void {
  UserService.setControlSystem();
  UserService.control_system_id = undefined;
}

/** Whether the panel of the current system can be reached. */
export function noteConnected(): void {
  const { panel, id } = held.system;
  UserService.panelConnected = panel?.online === true && ClientEventsService.initialConnection.hasBeenEstablished(id);
}
