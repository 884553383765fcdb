import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';

// What messages say about a panel.

const asPattern = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
const word = (pattern: string) => new RegExp(`(?<![\\p{L}\\d])${pattern}(?![\\p{L}\\d])`, 'iu');

export const hasWord = (text: string, name: string): boolean => word(asPattern(name)).test(text);

/** "user_codes TOM HALL" is called TOM HALL, and "system_options" system options. */
export const nameIn = (who: string): string =>
  who.includes(' ') ? who.slice(who.indexOf(' ') + 1) : who.replaceAll('_', ' ');

/** Whether a message says that somebody is not, or not any more, who or where the user thinks. */
export const speaksOfOthers = (text: string): boolean =>
  / is not on |not there: | is now |colleague|meanwhile|as others /i.test(text);

/** How messages say that a panel lacks something, or what was changed in it. All others inform, or ask. */
const LACKS = [
  /([^,]*)(?<! that) was deleted/i,
  /(.*) were deleted/i,
  /does not have these changes: (.*)/i,
  /error sending programming to system: (.*?) - (?!the cloud did not answer)/i,
  /(?:not on the panel|not reached the panel|had to go|only be added at the panel)[^:]*: (.*)/i,
];
/** All that a message says to be lacking, as it names that: "Zone 005 HALL MOTION, Strike Time of Device 01 KEYPAD". */
export const lackingIn = (text: string): string =>
  text
    .split('. ')
    .flatMap((sentence) => LACKS.flatMap((lacks) => lacks.exec(sentence)?.[1] ?? []))
    .join();

/** Whether that names "zone_informations HALL MOTION", or "system_options". */
export function isNamedIn(names: string, who: string): boolean {
  const { single_name, data_name } = PANEL_CONCEPTS[who.split(' ')[0] as ConceptKey];
  const name = who.includes(' ') ? ` (\\d+ )?0*${asPattern(nameIn(who))}` : '';
  return word(`${single_name ?? data_name}${name}`).test(names);
}
