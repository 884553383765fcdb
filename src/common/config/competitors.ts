/** The makers whose communicators can be replaced by one of ours, in the order of their pickers. */
export const COMPETITORS = {
  honeywell: 'Honeywell',
  ge: 'GE',
  bosch: 'Bosch',
  dsc: 'DSC',
  napco: 'Napco',
  utc: 'UTC',
  '2gig': '2Gig',
  alula: 'Alula',
  telular: 'Telular',
  uplink: 'Uplink',
  other: 'Other',
} as const;
