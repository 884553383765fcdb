import { MINUTE, HOUR } from '@/common/lib/time-spans';
import type { TechStop } from '@/common/api/field-work';
import { date } from '@/common/filters/dates';
import { getTimePlusDuration } from '@/common/lib/dates';

/** Like "9:05am". */
export const clockText = (time: string | Date) => date(time, 'h:mma').toLowerCase();

export const spanText = ({ DeviceLocalTime: time, Duration }: TechStop) =>
  `${clockText(time)} - ${clockText(getTimePlusDuration(time, Duration))}`;

export function getMinutesFromMillis(duration: number): string {
  const hours = Math.floor(duration / HOUR);
  const minutes = Math.floor(duration / MINUTE) % 60;
  return `${hours ? `${hours} hours, ` : ''}${minutes ? `${minutes} minutes` : ''}`;
}

/** The name of the customer at a stop, or one of the texts if there is none or several. */
export const customerText = ({ CustomerList }: TechStop, none: string, several: string) =>
  CustomerList.length > 1 ? several : (CustomerList[0]?.name ?? none);
