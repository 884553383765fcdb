/*
 * Lists towns with their postal codes and positions, for use as places on a map of the country.
 * The data is kept as compact rows, and `COUNTRY` turns each into a `Town` once, when the module
 * loads, in the same order.
 */
import type { Position } from './places';

/**
 * `code` is text because some postal codes begin with a zero, such as '01608', which a number
 * would lose.
 */
export interface Town extends Position {
  readonly city: string;
  readonly state: string;
  readonly code: string;
}

/**
 * City, state, postal code, latitude, longitude. The compiler can't notice swapped values of the
 * same type, so check the order when adding a row: here latitudes are positive, from 28 to 48, and
 * longitudes negative, as they lie west of Greenwich.
 */
const ROWS: readonly (readonly [string, string, string, number, number])[] = [
  ['Seattle', 'WA', '98101', 47.61, -122.2],
  ['Spokane', 'WA', '99201', 47.66, -117.43],
  ['Boise', 'ID', '83702', 43.62, -116.2],
  ['Sacramento', 'CA', '95814', 38.58, -121.49],
  ['Fresno', 'CA', '93721', 36.74, -119.79],
  ['Riverside', 'CA', '92501', 33.98, -117.38],
  ['Las Vegas', 'NV', '89101', 36.17, -115.14],
  ['Phoenix', 'AZ', '85003', 33.45, -112.07],
  ['Salt Lake City', 'UT', '84101', 40.76, -111.89],
  ['Billings', 'MT', '59101', 45.78, -108.5],
  ['Denver', 'CO', '80202', 39.74, -104.99],
  ['Albuquerque', 'NM', '87102', 35.08, -106.65],
  ['Rapid City', 'SD', '57701', 44.08, -103.23],
  ['Fargo', 'ND', '58102', 46.88, -96.79],
  ['Omaha', 'NE', '68102', 41.26, -95.94],
  ['Wichita', 'KS', '67202', 37.69, -97.34],
  ['Oklahoma City', 'OK', '73102', 35.47, -97.52],
  ['Dallas', 'TX', '75201', 32.78, -96.8],
  ['San Antonio', 'TX', '78205', 29.42, -98.49],
  ['Minneapolis', 'MN', '55401', 44.98, -93.27],
  ['Des Moines', 'IA', '50309', 41.59, -93.62],
  ['Springfield', 'MO', '65806', 37.21, -93.29],
  ['Little Rock', 'AR', '72201', 34.75, -92.29],
  ['Madison', 'WI', '53703', 43.07, -89.6],
  ['Peoria', 'IL', '61602', 40.69, -89.59],
  ['Nashville', 'TN', '37201', 36.16, -86.78],
  ['Birmingham', 'AL', '35203', 33.52, -86.8],
  ['Indianapolis', 'IN', '46204', 39.77, -86.16],
  ['Atlanta', 'GA', '30303', 33.75, -84.39],
  ['Columbus', 'OH', '43215', 39.96, -83],
  ['Lansing', 'MI', '48933', 42.73, -84.56],
  ['Orlando', 'FL', '32801', 28.54, -81.38],
  ['Charlotte', 'NC', '28202', 35.23, -80.84],
  ['Pittsburgh', 'PA', '15222', 40.44, -79.99],
  ['Richmond', 'VA', '23219', 37.54, -77.6],
  ['Albany', 'NY', '12207', 42.65, -73.75],
  ['Worcester', 'MA', '01608', 42.26, -71.9],
  ['Manchester', 'NH', '03101', 42.99, -71.6],
];

/** Towns all over the country. */
export const COUNTRY: readonly Town[] = ROWS.map(([city, state, code, latitude, longitude]) => ({
  city,
  state,
  code,
  latitude,
  longitude,
}));
