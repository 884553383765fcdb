import { DAY } from '@/common/lib/time-spans';

/** Places in the time zones whose names are no town, or a town that is called differently here. */
const PLACES: Readonly<Record<string, string>> = {
  'Eastern Time (US & Canada)': 'America/New_York',
  'Central Time (US & Canada)': 'America/Chicago',
  'Mountain Time (US & Canada)': 'America/Denver',
  'Pacific Time (US & Canada)': 'America/Los_Angeles',
  Alaska: 'America/Anchorage',
  Arizona: 'America/Phoenix',
  Hawaii: 'Pacific/Honolulu',
  'Indiana (East)': 'America/Indiana/Indianapolis',
  'Abu Dhabi': 'Asia/Dubai',
  'American Samoa': 'Pacific/Pago_Pago',
  Astana: 'Asia/Almaty',
  'Atlantic Time (Canada)': 'America/Halifax',
  Beijing: 'Asia/Shanghai',
  Bern: 'Europe/Zurich',
  Brasilia: 'America/Sao_Paulo',
  Canberra: 'Australia/Sydney',
  'Cape Verde Is.': 'Atlantic/Cape_Verde',
  'Central America': 'America/Guatemala',
  'Chatham Is.': 'Pacific/Chatham',
  Chennai: 'Asia/Kolkata',
  Chongqing: 'Asia/Shanghai',
  Edinburgh: 'Europe/London',
  Ekaterinburg: 'Asia/Yekaterinburg',
  Georgetown: 'America/Guyana',
  Greenland: 'America/Nuuk',
  Guadalajara: 'America/Mexico_City',
  Hanoi: 'Asia/Bangkok',
  'International Date Line West': 'Etc/GMT+12',
  Islamabad: 'Asia/Karachi',
  Kathmandu: 'Asia/Kathmandu',
  Kolkata: 'Asia/Kolkata',
  Kyiv: 'Europe/Kyiv',
  'Marshall Is.': 'Pacific/Majuro',
  'Mid-Atlantic': 'Atlantic/South_Georgia',
  'Midway Island': 'Pacific/Midway',
  Mumbai: 'Asia/Kolkata',
  'New Caledonia': 'Pacific/Noumea',
  'New Delhi': 'Asia/Kolkata',
  Newfoundland: 'America/St_Johns',
  "Nuku'alofa": 'Pacific/Tongatapu',
  Osaka: 'Asia/Tokyo',
  Pretoria: 'Africa/Johannesburg',
  Quito: 'America/Lima',
  Samoa: 'Pacific/Apia',
  Sapporo: 'Asia/Tokyo',
  Saskatchewan: 'America/Regina',
  'Solomon Is.': 'Pacific/Guadalcanal',
  'Sri Jayawardenepura': 'Asia/Colombo',
  'St. Petersburg': 'Europe/Moscow',
  'Tokelau Is.': 'Pacific/Fakaofo',
  UTC: 'Etc/UTC',
  Wellington: 'Pacific/Auckland',
  'West Central Africa': 'Africa/Algiers',
};

/** A place in a time zone, by one of the names that video devices offer. */
function placeOf(zone: string): string {
  const town = `/${zone.replaceAll(' ', '_')}`;
  return PLACES[zone] ?? Intl.supportedValuesOf('timeZone').find((place) => place.endsWith(town)) ?? 'Etc/UTC';
}

const clocks = new Map<string, Intl.DateTimeFormat>();
function clockOf(timeZone: string): Intl.DateTimeFormat {
  const clock =
    clocks.get(timeZone) ?? new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'medium' });
  clocks.set(timeZone, clock);
  return clock;
}

/** How many milliseconds this clock is ahead of UTC. */
function aheadAt(clock: Intl.DateTimeFormat, moment: number): number {
  const second = Math.floor(moment / 1000) * 1000;
  return Date.parse(`${clock.format(second).replace(' ', 'T')}Z`) - second;
}

const YEAR = 365.25 * DAY;

/**
 * The time that a clock at this place shows, as a moment with the same time in UTC. Some clocks don't change to summer
 * time.
 */
export function clockAt(place: string, moment: number, hasSummerTime = true): number {
  const clock = clockOf(place);
  const now = aheadAt(clock, moment);
  return moment + (hasSummerTime ? now : Math.min(now, aheadAt(clock, moment + YEAR / 2)));
}

/** `clockAt` for a zone of video devices. */
export const wallClock = (moment: number, zone: string | null, hasSummerTime?: boolean): number =>
  clockAt(placeOf(zone ?? 'UTC'), moment, hasSummerTime);
