/** The fields of an address in the records of dealers and systems. */
export const ADDRESS = ['address_1', 'address_2', 'city', 'state', 'postal_code', 'country'] as const;

/**
 * Choices built from this list keep its order: the United States first, the others by name. Codes
 * have to stand in capitals here, since `countryOf` raises only its argument before comparing:
 * 'be' becomes 'BE' and gives 'Belgium', while an entry written in small letters would not be
 * found. A missing code matches no entry and comes back as it was given, null or undefined.
 */
const COUNTRY_CODES: readonly { readonly country: string; readonly code: string }[] = [
  { country: 'United States', code: 'US' },
  { country: 'Belgium', code: 'BE' },
  { country: 'Canada', code: 'CA' },
  { country: 'Czech Republic', code: 'CZ' },
  { country: 'Greece', code: 'GR' },
  { country: 'Hong Kong', code: 'HK' },
  { country: 'Italy', code: 'IT' },
  { country: 'Mexico', code: 'MX' },
  { country: 'Netherlands', code: 'NL' },
  { country: 'South Africa', code: 'ZA' },
  { country: 'Spain', code: 'ES' },
];

/** Names by postal code, in the order of their pickers. */
export const STATE_CODES: Readonly<Record<string, string>> = {
  AL: 'Alabama',
  AK: 'Alaska',
  AS: 'American Samoa',
  AZ: 'Arizona',
  AR: 'Arkansas',
  CA: 'California',
  CO: 'Colorado',
  CT: 'Connecticut',
  DE: 'Delaware',
  DC: 'District of Columbia',
  FM: 'Federated States of Micronesia',
  FL: 'Florida',
  GA: 'Georgia',
  GU: 'Guam',
  HI: 'Hawaii',
  ID: 'Idaho',
  IL: 'Illinois',
  IN: 'Indiana',
  IA: 'Iowa',
  KS: 'Kansas',
  KY: 'Kentucky',
  LA: 'Louisiana',
  ME: 'Maine',
  MH: 'Marshall Islands',
  MD: 'Maryland',
  MA: 'Massachusetts',
  MI: 'Michigan',
  MN: 'Minnesota',
  MS: 'Mississippi',
  MO: 'Missouri',
  MT: 'Montana',
  NE: 'Nebraska',
  NV: 'Nevada',
  NH: 'New Hampshire',
  NJ: 'New Jersey',
  NM: 'New Mexico',
  NY: 'New York',
  NC: 'North Carolina',
  ND: 'North Dakota',
  MP: 'Northern Mariana Islands',
  OH: 'Ohio',
  OK: 'Oklahoma',
  OR: 'Oregon',
  PA: 'Pennsylvania',
  PR: 'Puerto Rico',
  RI: 'Rhode Island',
  SC: 'South Carolina',
  SD: 'South Dakota',
  TN: 'Tennessee',
  TX: 'Texas',
  UT: 'Utah',
  VT: 'Vermont',
  VI: 'Virgin Islands',
  VA: 'Virginia',
  WA: 'Washington',
  WV: 'West Virginia',
  WI: 'Wisconsin',
  WY: 'Wyoming',
};

/** Choices for fields. */
export const COUNTRIES = COUNTRY_CODES.map(({ country: label, code: value }) => ({ label, value }));
/**
 * Turns each pair round, so that `AL: 'Alabama'` becomes `{ label: 'Alabama', value: 'AL' }`.
 * `Object.entries` keeps the written order for keys that are not whole numbers, so the choices run
 * by name rather than by code: 'AL' comes before 'AK'. A new entry therefore has to be put at the
 * place where it is to appear.
 */
export const STATES = Object.entries(STATE_CODES).map(([value, label]) => ({ label, value }));

/** The name of a country. An unknown code is returned unchanged. */
export const countryOf = (code?: string | null) =>
  COUNTRY_CODES.find((one) => one.code === code?.toUpperCase())?.country ?? code;
