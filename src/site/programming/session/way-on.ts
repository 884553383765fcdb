import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';

/** Leads to what the user sees next. */
export type WayOn = () => unknown;

/** The page of the system whose panel is programmed. */
export function toSystem(): Promise<boolean> {
  const { customer_id, control_system_id } = UserService;
  return states.go('app.control_system', { customer_id, control_system_id });
}
