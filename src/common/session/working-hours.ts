import { UserService } from './user-service';

/** A time like "8:00 AM". Not written by the filter for dates, which the first screen would have to load for this. */
function clockText(time: string): string {
  const at = new Date(time);
  const hour = at.getUTCHours();
  return `${hour % 12 || 12}:${String(at.getUTCMinutes()).padStart(2, '0')} ${hour < 12 ? 'AM' : 'PM'}`;
}

/** The text shown while the hours of the user's custom role are over. Undefined during these hours. */
export function outsideHoursReason(): string | undefined {
  const role = UserService.user?.customRole;
  if (!role || UserService.roleInSchedule()) return undefined;
  const [from, to] = [role.start_time, role.end_time].map((time) => time && clockText(time));
  return `Your role works ${from && to ? `from ${from} to ${to}, on its days only` : 'on its days only'}. Ask your dealer if you need it now.`;
}
