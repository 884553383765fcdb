import type { CustomRole as StoredRole } from '@/common/api/roles';

/** Sunday first, as the clock counts and the cloud does from 1. */
export const WEEKDAY_SWITCHES = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'] as const;
export type WeekdaySwitch = (typeof WEEKDAY_SWITCHES)[number];

/** A role as screens and the session hold it. The days and hours stand once here, and for each day in the cloud. */
export interface CustomRole extends Omit<StoredRole, 'id'>, Record<WeekdaySwitch, boolean> {
  /** Missing until the role is saved. */
  id?: number;
  all_day: boolean;
  /** The clock's digits as a UTC text of 1 January 2000, or empty. */
  start_time: string;
  end_time: string;
  /** What the editor's lists show, by group. */
  GUIPermissions?: Record<string, string>;
  isNew?: boolean;
}
