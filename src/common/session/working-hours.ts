import { faceClock } from '@/common/lib/face-time';
import { UserService } from './user-service';

/** Outside the hours of a role there is next to nothing to do. */
export function closedBecause(): string | undefined {
  const role = UserService.user?.customRole;
  if (!role || UserService.roleInSchedule()) return undefined;
  const [from, to] = [role.start_time, role.end_time].map((face) => face && faceClock(face, 12).replace(/^0/, ''));
  return `Your role works ${from && to ? `from ${from} to ${to}, on its days only` : 'on its days only'}. Ask your dealer if you need it now.`;
}
