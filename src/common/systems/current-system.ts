import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from './control-system-model';

// What "the current system" means for menus, rights and services that are given no other.

export function enterSystem(system: controlSystemModel): void {
  UserService.setControlSystem(system);
  UserService.setProgramming(system.panel);
  UserService.customer_id = system.customer_id;
  UserService.control_system_id = system.control_system_id;
  UserService.panel_id = system.panel?.id ?? undefined;
}

/** None is in context. What its screens show stays until the next one takes their place. */
export function leaveSystem(): void {
  UserService.setControlSystem();
  UserService.control_system_id = undefined;
}
