const ZONES: Readonly<Record<string, string>> = {
  'Eastern Standard Time': 'America/New_York',
  'Central Standard Time': 'America/Chicago',
  'Mountain Standard Time': 'America/Denver',
  'US Mountain Standard Time': 'America/Phoenix',
  'Pacific Standard Time': 'America/Los_Angeles',
  'Alaskan Standard Time': 'America/Anchorage',
  'Hawaiian Standard Time': 'Pacific/Honolulu',
  'Atlantic Standard Time': 'America/Halifax',
  'Central Standard Time (Mexico)': 'America/Mexico_City',
  UTC: 'Etc/UTC',
};

const here = new Intl.DateTimeFormat().resolvedOptions().timeZone;
/** The zone of this machine. The hours of the demo roles are in it, so that they suit whoever tries them here. */
export const OWN_ZONE = Object.keys(ZONES).find((name) => [name, ZONES[name]].includes(here)) ?? here;

/** The time zones by the names that the cloud's servers use, with a place in each zone. */
export const TIME_ZONES: Readonly<Record<string, string>> = { ...ZONES, [OWN_ZONE]: here };
