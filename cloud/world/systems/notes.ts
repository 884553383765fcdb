/*
 * Holds the fixed notes of the demo systems and finds the file name of an author's portrait. The
 * table factory unpacks each author tuple into the creator fields and derives the id and the
 * creation date from the row's place. Inserting a row in the middle therefore changes the ids and
 * dates of those after it.
 */
import type { Note } from '@/common/api/systems';
import { Table, type World } from '../../core/world';
import { logins } from '../people/people';

/**
 * The sentence has 72 characters, so 15 copies make 1080, enough to cut exactly 1024. Shortening
 * the sentence needs more copies.
 */
const LONG = 'The spare key is with the night porter, who knows the way to the panel. '.repeat(15).slice(0, 1024);
const LONG_TITLE = 'Demo panel on the left wall, '.repeat(9).slice(0, 255);

type Author = readonly [id: number, firstName: string, lastName: string, email: string];
const TESS: Author = [41003, 'Tess', 'Lindgren', 'tech@example.com'];
const ADA: Author = [41001, 'Ada', 'Quinn', 'admin@example.com'];
const NED: Author = [41099, 'Ned', 'Ash', 'ned@example.com'];

/**
 * Texts are passed on unescaped, markup characters included.
 */
const NOTES: readonly (readonly [system: number, title: string, body: string, author: Author])[] = [
  [5001, 'Cellar', '<img src=x onerror=alert(1)> 5 < 6 & more', TESS],
  [5001, 'Keys', LONG, ADA],
  [5001, 'Old wiring', 'Two zones share a cable behind the bar.', NED],
  [5022, '', 'The shop closes at 6 pm, the alarm is tested after that.', ADA],
  [5022, 'Way in', 'Ring at the back door.<br>The lift needs a card.', ADA],
  [5022, 'Siren', 'The siren is <b>loud</b>: warn the neighbours first.', NED],
  [5022, LONG_TITLE, 'It shows every kind of zone.', ADA],
  [5022, 'Keypad', 'The keypad at the counter was replaced.', TESS],
];

/**
 * The age in days mixes up the order: places 0, 1, 2 and 3 give 30, 19, 8 and 27. It stays
 * positive for up to eleven rows.
 */
export const notes = (world: World) =>
  new Table<Note, 'Id'>(
    101001,
    NOTES.map(([ControlSystemId, Title, Body, [CreatorUserId, first, last, email]], place) => ({
      Id: 101001 + place,
      ControlSystemId,
      Title,
      Body,
      CreatorUserId,
      CreatorFirstName: first,
      CreatorLastName: last,
      CreatorEmailAddress: email,
      CreatorImageUUID: null,
      CreatedAt: world.daysAgo(30 - (place % 3) * 10 - place),
    })),
    'Id',
  );

/** The name under which the image service stores the author's current picture. */
export const portraitOf = (world: World, author: number): string | null =>
  /([^/]+)\.jpg$/.exec(world.of(logins).get(author)?.user_image_url ?? '')?.[1] ?? null;
