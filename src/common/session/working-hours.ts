import { faceClock } from '@/common/lib/face-time';
import { UserService } from './user-service';

/** The text shown while the hours of the user's custom role are over. Undefined during these hours. */
export function outsideHoursReason(): string | undefined {
  const role = UserService.user?.customRole;
  if (!role || UserService.roleInSchedule()) return undefined;
  const [from, to] = [role.start_time, role.end_time].map((face) => face && faceClock(face, 12).replace(/^0/, ''));
  return `Your role works ${from && to ? `from ${from} to ${to}, on its days only` : 'on its days only'}. Ask your dealer if you need it now.`;
}
