import type { CustomRole as StoredRole } from '@/common/api/roles';

/** Begins with Sunday, like `Date.getDay()`. The cloud counts from 1. */
export const WEEKDAY_SWITCHES = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'] as const;
export type WeekdaySwitch = (typeof WEEKDAY_SWITCHES)[number];

/**
 * A custom role as screens and the session use it. It has one pair of hours for all days, while the cloud stores them
 * for each day.
 */
export interface CustomRole extends Omit<StoredRole, 'id'>, Record<WeekdaySwitch, boolean> {
  /** Missing until the role is saved. */
  id?: number;
  all_day: boolean;
  /** The local time, written as if it were UTC on 1 January 2000. Can be empty. */
  start_time: string;
  end_time: string;
  /** The values of the editor's lists, by group of rights. */
  GUIPermissions?: Record<string, string>;
  isNew?: boolean;
}
