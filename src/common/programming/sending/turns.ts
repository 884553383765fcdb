import type { Id } from '@/common/api/odata';
import { untilSignedOut } from '@/common/api/save-edits';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { holdPage } from '@/common/lib/hold-page';
import { sameId } from '@/common/lib/model';
import { lastRead } from '@/common/lib/record-edits';
import { service } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { refusal } from '@/common/ui/failures';
import { markRaw } from 'vue';
import { mayBeOne } from '../identity/whereabouts';
import { panelServices } from '../panel-services';
import type { Item } from '../types';

// The order of all changes of a panel. Items travel whole, so of two changes at the same time, each would undo the other:
// the later one waits, on whatever screen its user is by then.
//
// - A change has its place from the press on, and waits only for earlier ones. So nothing can wait in a circle.
// - For that, nothing within a turn may take another one: what a change brings along goes `atOnce`.
// - Different lists don't wait for each other: an output that never answers must not keep anybody from being shut out.
// - What changes everything waits for everything: a restore, another board, the first connection of a panel.

/** Does work when its time has come. */
export type Turn = (work: () => Promise<void>) => Promise<void>;
/** For what a running change brings along, as that has its turn already. */
export const atOnce: Turn = (work) => work();

/** The panel that a change was pressed for. Another one can take its place in the system, and has the same id. */
interface Board {
  readonly panelId: Id | null;
  /** Missing if it had never connected: its number may still be corrected. */
  readonly serial?: string;
}
function serialAt(panelId: Id | null): string | undefined {
  const system = panelServices.systemOf(panelId!);
  const stored = system && lastRead(system); // what is only typed doesn't count
  return stored?.panels?.[system!.panel_index ?? 0].serial_number?.toUpperCase();
}
const boardAt = (panelId: Id | null): Board => ({
  panelId,
  serial: panelServices.hasBeenEstablished(panelId!) ? serialAt(panelId) : undefined,
});
/** Whether the system still has that panel. If a number is not known, it counts as the same. */
function isAt(panelId: Id | null, board: Board): boolean {
  const now = serialAt(panelId);
  return sameId(board.panelId, panelId) && (!board.serial || !now || board.serial === now);
}

/**
 * To be called at a press. The function returned is for the moment before the panel gets it, which can be minutes later: it
 * throws if somebody else has signed in, or the panel was replaced.
 */
export function holdTarget(panelId: Id | null): () => void {
  const isSignedIn = UserService.holdSession();
  const board = boardAt(panelId);
  return () => {
    if (!isSignedIn()) throw 'STALE_STATE_CALL';
    if (!isAt(panelId, board)) throw wasReplaced();
  };
}

/** What is changed on a panel. */
interface Place {
  readonly panelId: Id | null;
  /** The lists and records. All, if missing. */
  readonly lists?: readonly ConceptKey[];
  /** Of these only one person or thing, by all numbers and names that its user knows. */
  readonly items?: readonly Item[];
  /** Waits for all: they may have the code of whoever is being deleted. */
  readonly isNew?: boolean;
  /** The cloud brings it there, by a job, and not this program in its turn. */
  readonly isCopied?: boolean;
}
interface Change extends Place, Board {
  readonly end: Promise<void>;
}
class Changes {
  /** Those that wait or have their turn, in the order of the presses. */
  open = markRaw(new Set<Change>());
  /** Those of one person or schedule, from before their turn on. */
  ofOne = markRaw(new Set<Change>());
  /** What was last begun at each panel. */
  last = markRaw(new Map<string, symbol>());
  /** The panels at which a change of everything has its turn now. */
  whole = markRaw(new Set<Board>());

  signedOut(): void {
    this.open.clear();
    this.ofOne.clear();
    this.whole.clear();
  }
}
const changes = service(Changes);

/** Does work that others wait for at these places. */
function whileOpen<T>(all: Set<Change>, places: readonly Place[], work: () => Promise<T>): Promise<T> {
  const working = holdPage(work);
  const end = working.then(
    () => {},
    () => {},
  );
  const added = places.map((place) => ({ ...place, ...boardAt(place.panelId), end }));
  for (const one of added) all.add(one);
  void end.then(() => added.map((one) => all.delete(one)));
  return working;
}

/** The areas follow the arming mode, zones belong to areas, and the arming schedule arms these. */
const ARMING: readonly ConceptKey[] = ['system_options', 'area_informations', 'zone_informations', 'schedules'];
const isOneList = (one: ConceptKey, other: ConceptKey) =>
  one === other || (ARMING.includes(one) && ARMING.includes(other));
const overlap = (some?: readonly ConceptKey[], others?: readonly ConceptKey[]) =>
  !some || !others || some.some((one) => others.some((other) => isOneList(one, other)));

/**
 * To be put around all that changes `lists` of a panel, or everything there. Begins when all that was pressed before for one
 * of them has ended.
 */
export function inOrder<T>(
  panelId: Id | null,
  lists: readonly ConceptKey[] | undefined,
  change: () => Promise<T>,
): Promise<T> {
  const board = boardAt(panelId);
  const isNew = !panelServices.hasBeenEstablished(panelId!);
  // The first change of a new panel also sends all that was prepared for it.
  const own = isNew ? undefined : lists;
  // People replace panels that don't answer any more. So what was pressed for the one before does not hold up the new one.
  const before = openAt(panelId).filter((one) => (isNew ? !one.lists : overlap(one.lists, own)));
  return whileOpen(changes.open, [{ panelId, lists: own }], async () => {
    await untilSignedOut(Promise.all(before.map(({ end }) => end)));
    if (!isAt(panelId, board) || isWholeNow(panelId)) throw wasReplaced();
    changes.last.set(String(panelId), Symbol('change'));
    if (own) return change();
    changes.whole.add(board);
    return change().finally(() => changes.whole.delete(board));
  });
}
/** For what was pressed for the panel before this one. */
export const wasReplaced = (): Error => refusal('This panel was replaced meanwhile. Send it again.');

const openAt = (panelId: Id | null) => [...changes.open].filter((one) => isAt(panelId, one));

/** The usual turn of a change of these lists. */
export const turnAt =
  (panelId: Id | null, lists?: readonly ConceptKey[]): Turn =>
  (work) =>
    inOrder(panelId, lists, work);

/** The same turn, for what must not be sent unless something has arrived that was pressed before it. */
export function turnAfter(before: Promise<unknown> | undefined, turn: Turn): Turn {
  before?.catch(() => {}); // whoever waits for it gets the failure
  return (work) =>
    turn(async () => {
      await before;
      await work();
    });
}

/** Tells later whether this user has changed nothing else at the panel since. */
export function watchForLater(panelId: Id | null): () => boolean {
  const last = changes.last.get(String(panelId));
  return () => changes.last.get(String(panelId)) === last;
}

// A person or a schedule can be on several systems, and be changed on all of them at once.

/** What was pressed before, and where. */
export type Earlier = readonly Pick<Change, 'panelId' | 'end' | 'isCopied'>[];

const areAboutOne = (one: Change, other: Place) =>
  isAt(other.panelId, one) &&
  overlap(one.lists, other.lists) &&
  (other.isNew || one.items!.some((item) => other.items!.some((another) => mayBeOne(item, another))));

/**
 * To be put around a change of one person or schedule, before it has its turn on a panel. `change` gets what was pressed
 * before for the same one. It has to wait for that, but not for ever, as another system may never answer.
 */
export function whileChanging<T>(places: readonly Place[], change: (earlier: Earlier) => Promise<T>): Promise<T> {
  const earlier = [...changes.ofOne].filter((one) => places.some((place) => areAboutOne(one, place)));
  return whileOpen(changes.ofOne, places, () => change(earlier));
}

/** Whether a change of everything has its turn now. */
export const isWholeNow = (panelId: Id | null): boolean => [...changes.whole].some((one) => isAt(panelId, one));

/** What changes everything on a panel. */
export const wholeAt = (panelId: Id): Earlier => openAt(panelId).filter(({ lists }) => !lists);
/** All that was pressed for a panel, and may still be on its way. */
export const pressedFor = (panelId: Id): Earlier => [
  ...openAt(panelId),
  ...[...changes.ofOne].filter((one) => isAt(panelId, one)),
];
