/*
 * Turns an uploaded file into a job that adds users to a panel or cards to its system, one row per
 * step. `importUsers` and `importCards` check the order and give `importing` the rows and a
 * function for a single row; `importing` builds the steps, the growing report and the final
 * message. `addUser` and `addCard` throw a `RowFailure` for a bad row, which `attempt` turns into
 * a result, so the next rows still get their turn. Each row is written in its own step, so it
 * stays even if the job fails later.
 */
import type { CardImportReport, UserImportReport } from '@/common/api/jobs';
import { numberRangeToCSV } from '@/common/lib/slots';
import { notFound, refuse } from '../../core/errors';
import type { World } from '../../core/world';
import type { Work } from '../../jobs/job-groups';
import type { Kind } from '../../jobs/job-kinds';
import { JobFailure } from '../../jobs/jobs';
import type { ProgrammedConcept } from '../../panels/definitions';
import { type Item, textOf } from '../../panels/memory';
import { refusal } from '../../panels/orders';
import { type Panel, panelOf } from '../../panels/panels';
import { cards } from '../../world/panels/cards';
import { stateOf, type System } from '../../world/systems/systems';
import { type FileRow, rowsIn } from '../import-file';

const ROWS_A_SECOND = 5;

/** The reason why a row can't be imported. */
class RowFailure extends Error {}

/** The user in a row. */
interface UserRow {
  readonly user: Item;
  /**
   * The number on the user's card, if the layout has a column for it.
   */
  readonly external?: string;
}

interface Layout {
  /**
   * Must agree with the family of the panel, or the order is refused.
   */
  readonly isForLarge: boolean;
  readonly separator: ',' | '\t';
  /** The column with the user codes. */
  readonly code: number;
  readonly read: (cells: readonly string[]) => UserRow;
}

/**
 * Cells that a short row lacks are undefined: `GUEST 0,50000,1` has a first profile and no others.
 */
const withProfiles = ([name, code, profile1, profile2, profile3, profile4]: readonly string[]): Item => ({
  name,
  code,
  profile1,
  profile2,
  profile3,
  profile4,
});

/** The formats of files with users, by the number that a job names. */
const LAYOUTS: Readonly<Record<string, Layout>> = {
  0: {
    isForLarge: true,
    separator: ',',
    code: 1,
    read: (cells) => ({ user: withProfiles(cells), external: cells[6] }),
  },
  1: { isForLarge: true, separator: '\t', code: 1, read: (cells) => ({ user: withProfiles(cells) }) },
  2: {
    isForLarge: false,
    separator: ',',
    code: 2,
    // Here the number comes first, and an empty one means the next free number. Empty `areas` are
    // left out altogether, so they don't count as a value that was sent.
    read: ([number, name, code, external, areas]) => ({
      user: { number, name, code, ...(areas && { areas }) },
      external,
    }),
  },
};

interface Counts<Result> {
  readonly percent: number;
  readonly added: number;
  readonly failed: number;
  /**
   * The same array that the steps add to, not a copy.
   */
  readonly results: Result[];
}

/** Imports a file row by row, with a report that grows. */
function importing<Result extends { status: boolean }>(
  what: string,
  rows: readonly FileRow[],
  take: (row: FileRow, place: number) => Result,
  report: (counts: Counts<Result>) => object,
): Work {
  // Shared by the steps, the report and the end of one job. Each call of `importing` makes its
  // own.
  const results: Result[] = [];
  function counts(): Counts<Result> {
    const added = results.filter(({ status }) => status).length;
    // Without rows this is 0, not NaN. Rounding down keeps 100 for the end: 10 of 21 rows are 47
    // percent.
    const percent = rows.length && Math.floor((results.length / rows.length) * 100);
    return { percent, added, failed: results.length - added, results };
  }
  // The time grows with the file, 4.2 seconds for 21 rows, but is never less than one second.
  return {
    seconds: Math.max(1, rows.length / ROWS_A_SECOND),
    steps: rows.map((row, place) => () => void results.push(take(row, place))),
    report: () => report(counts()),
    redacted: { JobData: undefined },
    // The rows have been handled by now, so only the outcome is decided here: one added row is
    // enough for a success.
    effect() {
      const { added, failed } = counts();
      if (!rows.length) throw new JobFailure({ message: 'The file has no rows.' });
      if (!added) throw new JobFailure({ message: `No ${what} were added.` });
      return { message: failed ? `Some ${what} could not be added.` : `All ${what} were added.` };
    },
  };
}

/** The result of a row: the text that `add` returns, or the reason why it failed. */
function attempt(add: () => string): { status: boolean; result: string } {
  try {
    return { status: true, result: add() };
  } catch (failure) {
    // Any other error is not about this row, so it goes on and isn't recorded as a result.
    if (!(failure instanceof RowFailure)) throw failure;
    return { status: false, result: failure.message };
  }
}

function addCard(world: World, { id }: System, panel: Panel, card_number = '', code = ''): string {
  // Read anew for each row, so cards from earlier rows of the same file count as well.
  const own = world.of(cards).filter(({ control_system_id }) => control_system_id === id);
  if (!card_number) throw new RowFailure('The external number is missing');
  if (!/^\d{3,12}$/.test(code)) throw new RowFailure('The internal number is not valid');
  if (own.some((card) => card.card_number === card_number)) throw new RowFailure('The external number is in use');
  // Cards and users share the internal numbers, so a card can't have the code of an existing user.
  if ([...own, ...panel.copy.list('user_codes')].some((one) => one.code === code))
    throw new RowFailure('The internal number is in use');
  return String(world.of(cards).add({ control_system_id: id, credential_type: 'badge', card_number, code }).id);
}

/** Refuses numbers of items that the panel doesn't have. The panel itself would accept them. */
function mustHave(panel: Panel, name: ProgrammedConcept, numbers: readonly (string | number)[], what: string): void {
  // Empty numbers are skipped, as a row needn't fill all its profiles. Of several missing ones,
  // the first is reported.
  const missing = numbers.find((number) => number && !panel.own.find(name, number));
  if (missing) throw new RowFailure(`The panel has no ${what} ${missing}`);
}

function addUser(world: World, system: System, panel: Panel, user: Item, external?: string): string {
  // Asked for each row, so if the panel goes offline midway, only the remaining rows fail.
  if (stateOf(system) !== 'online') throw new RowFailure('The panel did not answer');
  if (Number(user.number) > panel.kind.users) throw new RowFailure(`The panel has ${panel.kind.users} users at most`);
  const { profile1, profile2, profile3, profile4, areas } = user;
  mustHave(panel, 'profiles', [profile1, profile2, profile3, profile4].map(textOf), 'profile');
  // Allows lists and ranges such as `1,3-5`. It must come before the next line, which takes the
  // text apart.
  if (areas && !/^\d+([,-]\d+)*$/.test(textOf(areas))) throw new RowFailure('areas is not valid');
  mustHave(panel, 'area_informations', numberRangeToCSV(textOf(areas)), 'area');
  const { item, errors } = panel.check('user_codes', user);
  if (errors) throw new RowFailure(refusal(errors).message);
  if (!item.code) throw new RowFailure('code is missing');
  const hasCards = panel.kind.family === 'ZQ';
  // Comes after the checks of the user, so a refused user leaves no card behind, and before the
  // user is written, as otherwise the user's own code would already be in use. If the card is
  // refused, no user is written either.
  if (external && hasCards) item.credential_id = addCard(world, system, panel, external, textOf(item.code));
  panel.write('user_codes', item);
  const done = `Added as user ${Number(item.number)}`;
  return external && !hasCards ? `${done}, without the external number: this panel has no cards` : done;
}

const importUsers: Kind = ({ var: { world } }, job, system) => {
  const panel = system && panelOf(world, system.id);
  if (!panel) throw notFound();
  const layout = LAYOUTS[String(job.ReferenceDesc)];
  // An unknown layout is refused here too, since undefined equals neither true nor false.
  if (layout?.isForLarge !== (panel.kind.family === 'ZQ'))
    throw refuse(422, { ReferenceDesc: ['is no kind of file for this panel'] });

  // A function, because the state can change between two rows.
  const isOnline = () => stateOf(system) === 'online';
  // Kept for the whole job. A row that fails doesn't use up its number, so the next one gets it.
  let free = 1;
  /**
   * Continues after the last number that it found. Searching through thousands again for each row would take too long.
   */
  function nextFree(): string {
    while (panel!.copy.find('user_codes', free)) free += 1;
    return String(free);
  }
  const work = importing(
    'users',
    rowsIn(job, layout.separator, layout.code),
    ({ number, cells }, place) => {
      // Reads the users from the panel first, as numbers may have been taken at its keypad.
      if (place === 0 && isOnline()) panel.refresh('user_codes');
      const { user, external } = layout.read(cells);
      // A number from the file wins over the next free one. `add` runs inside `attempt`, so its
      // failures become results of the row.
      const add = () => addUser(world, system, panel, { ...user, number: user.number || nextFree() }, external);
      return { row_number: number, user_name: textOf(user.name), ...attempt(add) };
    },
    ({ percent, added, failed, results }): UserImportReport => ({
      user_code_percent: percent,
      user_codes_added: added,
      user_codes_failed: failed,
      results,
    }),
  );
  // Offline, no row can succeed, so the job ends after 2 seconds however long the file is.
  return isOnline() ? work : { ...work, seconds: 2 };
};

const importCards: Kind = ({ var: { world } }, job, system) => {
  const panel = system && panelOf(world, system.id);
  // Refuses small panels, which have no cards, and also an order without a panel.
  if (panel?.kind.family !== 'ZQ') throw notFound();
  return importing(
    'cards',
    rowsIn(job, ',', 1),
    ({ cells: [external = '', internal] }) => ({
      credential_number: external,
      ...attempt(() => `Added as card ${addCard(world, system!, panel, external, internal)}`),
    }),
    ({ percent, added, failed, results }): CardImportReport => ({
      credentials_percent: percent,
      credentials_added: added,
      credentials_failed: failed,
      results,
    }),
  );
};

/**
 * The keys are job types, by which an order finds its function.
 */
export const kinds: Record<string, Kind> = {
  BATCH_USER_CODE_IMPORT: importUsers,
  BATCH_CREDENTIAL_IMPORT: importCards,
};
