import { askBeforeClosing } from '@/common/lib/hold-page';
import { service } from '@/common/lib/service';
import { isChanging, states } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import { isSilent, refusal } from '@/common/ui/failures';
import { type ComeBack, goBackTo, isAt, join, leftWhileSaving, type NotedPlace, placeOf } from '@/common/ui/leaving';
import { nextTick } from 'vue';

/** A save that failed after the user had left its screen, with what was to be saved. */
export interface FailedSave {
  readonly text: string;
  readonly place: NotedPlace;
  /** Called when the user has answered the message. */
  readonly answered?: () => void;
}
/** Those whose message the user has not answered yet. It comes again after the next sign-in of the same user. */
let unanswered: readonly FailedSave[] = [];
export const unansweredFailures = (): readonly FailedSave[] => unanswered;

/** The screen on which the session has ended. Its own unsaved text comes back without a message. */
let ended: NotedPlace | undefined;
/** Whether text could not be saved, and its user has not answered that yet. */
export const hasFailedText = (): boolean =>
  unanswered.some(({ place }) => place.typed.some(([, edits]) => edits.length));
askBeforeClosing(() => !ended && hasFailedText(), 'text');

function show(save: FailedSave, json?: unknown): void {
  const { text, place } = save;
  const closed = () => {
    unanswered = unanswered.filter((one) => one !== save);
    save.answered?.();
  };
  async function run(): Promise<void> {
    if (await goBackTo(place)) closed();
    else show(save, json);
  }
  alerts.push({ type: 'error', text, json, stays: true, action: { label: 'Show', run }, closed });
}

class FailedSaves {
  signedOut(): void {
    ended = placeOf();
  }
  /** Called when a user has signed in. */
  keep(): void {
    if (!ended) return;
    ended = undefined;
    for (const save of unanswered) show(save);
  }
  forgetUser(): void {
    unanswered = [];
  }
}
service(FailedSaves);

/** After a reload of the page. On the sign-in page they wait until the same user has signed in. */
export function showAgain(saves: readonly FailedSave[], isSignedIn: boolean): void {
  unanswered = [...saves];
  if (isSignedIn) for (const save of unanswered) show(save);
  else ended = { next: '', nextParams: {}, typed: [] };
}

/** What was typed, as a text. Numbers in a field are texts until a save begins. */
const wordsOf = (edit: unknown) =>
  JSON.stringify(edit, (_, value) => (typeof value === 'string' && value.trim() && !isNaN(+value) ? +value : value));
/** Whether the next sign-in leads back to this text anyway, and not to what was typed later on the same screen. */
function comesBack(place: NotedPlace): boolean {
  if (!ended || !isAt(place, ended)) return false;
  const kept = new Map(ended.typed.map(([name, edits]) => [name, edits.map(wordsOf)]));
  return place.typed.every(([name, edits]) => edits.every((edit) => kept.get(name)?.includes(wordsOf(edit))));
}

/**
 * Tells of work that has failed behind the user's back. "Show" leads back to its screen. If the session has ended, the
 * same user is told after the next sign-in.
 */
export function showWithWayBack(save: FailedSave, failure?: unknown): void {
  const { text, place } = save;
  // On the phone, the message takes the place of an earlier one with the same words.
  const earlier = unanswered.filter((one) => one.text === text && isAt(one.place, place));
  const typed = [...join([...earlier.map((one) => one.place), place])];
  const answered = () => [...earlier, save].forEach((one) => one.answered?.());
  const all = { text, place: { ...place, typed }, answered };
  unanswered = [...unanswered.filter((one) => !earlier.includes(one)), all];
  if (!ended) show(all, failure);
}

/**
 * To be awaited before you ask whether the user is still there: who goes to another screen has left, also while that is
 * still loading. A form's save must not await it once its screen was left: who opens the form again waits for the save.
 */
export async function untilArrived(): Promise<void> {
  if (!isChanging()) return;
  await states.untilQuiet();
  await nextTick(); // the screen is removed from the page
}

/** Tells of a save that failed after the user had left its screen. "Show" leads back there, with the unsaved text. */
export function showFailureAfterLeaving(failure: unknown, text: string, { place }: Pick<ComeBack, 'place'>): void {
  if (ended && comesBack(place)) return;
  const isCancelled = failure === 'USER_CANCELLED';
  if (isSilent(failure) && !ended && !(isCancelled && leftWhileSaving())) return;
  // Nobody knows how far it had come when the session ended.
  const words = ended ? text.replace(' could not be ', ' may not have been ') : text;
  showWithWayBack({ text: words, place }, isCancelled ? refusal('A question about it was cancelled') : failure);
}
