import { browserCipher } from '@/common/device/cipher';
import { tabStore } from '@/common/device/tab-store';
import { type FailedSave, showAgain, unansweredFailures } from '@/common/forms/failed-saves';
import { fromText, toText } from '@/common/lib/as-text';
import { isAtWork, noteDraftsStored } from '@/common/lib/hold-page';
import { log } from '@/common/lib/log';
import { wait } from '@/common/lib/wait';
import { onOpened, states } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import {
  restoreDrafts,
  hasUnsavedChanges,
  type NotedPlace,
  collectDrafts,
  waitForScreen,
  waitingText,
} from '@/common/ui/leaving';
import { offer } from '@/common/ui/popups';
import { expiredSession, type ReturnPlace, setReturnPlace, returnPlace } from './return-place';
import { lastUserId, setLastUserId, UserService } from './user-service';

// An update of the site deletes the files of the previous version. A page that is still open then can't load any more
// screens.

/** The page's first script has a new name with every change of any file. */
async function compare(): Promise<boolean> {
  const running = document.querySelector('script[type=module]')!.getAttribute('src')!;
  const answer = await fetch('', { cache: 'no-store', signal: AbortSignal.timeout(5000) });
  const page = await answer.text();
  return page.includes('<script type="module"') && !page.includes(running);
}

let comparing: Promise<boolean> | undefined;
/** Whether the server has another version than this page. False if it does not answer. */
export function isOutdated(): Promise<boolean> {
  comparing ??= compare()
    .catch(() => false)
    .finally(() => {
      comparing = undefined;
    });
  return comparing;
}

/** Text that a reload would lose: what is typed on this screen, and what is kept for the next sign-in. */
interface Waiting {
  readonly address: string;
  /** The other address by which the user may come back to the screen. */
  readonly back?: string;
  /** Missing on the sign-in page. */
  readonly email?: string;
  readonly lastUser?: number;
  readonly typed: NotedPlace['typed'];
  readonly left?: ReturnPlace;
  /** Text that waits for other screens. */
  readonly elsewhere?: readonly NotedPlace[];
  /** Their messages are shown again. */
  readonly failed?: readonly FailedSave[];
  readonly hadFiles: boolean;
}
const NAME = 'typed';

const isFile = (edit: unknown) => Array.isArray(edit) && edit[0] instanceof Blob;
const withoutFiles = (typed: NotedPlace['typed']): NotedPlace['typed'] =>
  typed.map(([name, edits]) => [name, edits.filter((edit) => !isFile(edit))]);

function allUnsaved(email?: string, back?: string): string {
  const [typed, left] = [[...collectDrafts()], returnPlace()];
  const waiting: Waiting = {
    address: location.href,
    back,
    email,
    lastUser: lastUserId(),
    typed: withoutFiles(typed),
    left: left && { ...left, typed: withoutFiles(left.typed) },
    elsewhere: waitingText().map((place) => ({ ...place, typed: withoutFiles(place.typed) })),
    failed: unansweredFailures().map(({ text, place }) => ({
      text,
      place: { ...place, typed: withoutFiles(place.typed) },
    })),
    hadFiles: [...typed, ...(left?.typed ?? [])].some(([, edits]) => edits.some(isFile)),
  };
  return toText(waiting);
}

/**
 * Stores all unsaved text before the page is left: for a reload, or for another site that leads back to the address
 * `back`.
 */
export async function storeDrafts(back?: string): Promise<void> {
  await tabStore.seal(NAME, allUnsaved(tabStore.get('email'), back));
  noteDraftsStored(true);
}
/** Whether nobody has signed in yet since the session has ended. */
const isAwaited = () => expiredSession() !== undefined && !UserService.user;
/** Saves that fail because the session has ended are known by then. */
const FAILED_BY_THEN = 5000;
/**
 * To be called when the session has ended. Stores the text that waits for the next sign-in, as the app may be closed
 * before that. Its next start finds it like after a reload.
 */
export async function storeUntilSignIn(): Promise<void> {
  for (const pause of [0, FAILED_BY_THEN]) {
    await wait(pause);
    if (!isAwaited()) return;
    const sealed = await browserCipher.encrypt(allUnsaved()); // somebody may be signing in, but has not done so yet
    if (isAwaited()) localStorage.setItem(NAME, sealed);
  }
}
// The app may also be closed while the screen to which the sign-in leads is still loading.
onOpened(() => {
  if (UserService.user) localStorage.removeItem(NAME);
});

/** The page stays open. */
export function dropStoredDrafts(): void {
  noteDraftsStored(false);
  tabStore.drop(NAME);
}

/**
 * To be called after the reload. Puts the text back if the same user is on the same screen. If nobody was signed in, any
 * screen leads to the sign-in page.
 */
export function restoreAfterReload(): void {
  const {
    address,
    back,
    email,
    lastUser,
    typed,
    left,
    elsewhere = [],
    failed = [],
    hadFiles,
  } = fromText(tabStore.get(NAME)!) as Waiting;
  const isThere = !email || [address, back].includes(location.href);
  if (isThere && email === tabStore.get('email')) {
    restoreDrafts(typed);
    setReturnPlace(left);
    if (hadFiles) alerts.push({ type: 'warning', text: 'Choose your file again: it was too large to be kept.' });
  }
  if (email === tabStore.get('email')) {
    for (const place of elsewhere) waitForScreen(place);
    setLastUserId(lastUser);
    showAgain(failed, email !== undefined);
  }
  // If the first screen fails, the page is loaded again and still needs the text.
  states.vueRouter.isReady().then(() => tabStore.drop(NAME), log.debug);
}

async function load(): Promise<void> {
  try {
    await storeDrafts();
  } catch (failure) {
    log.debug(failure);
    return location.reload(); // the browser warns about unsaved text
  }
  if (!isAtWork()) return location.reload();
  dropStoredDrafts();
  alerts.push({ type: 'error', text: 'Something is still being saved. Load the new version after that.' });
}

let isOffered = false;
/** If there is a new version, offers the user to load it. True if there is one. */
export async function offerNewVersion(): Promise<boolean> {
  if (!(await isOutdated())) return false;
  if (isOffered) return true;
  isOffered = true;
  const close = () => {
    isOffered = false; // offered again when the next file is missing
  };
  const words = ['Load it to go on where you are.', hasUnsavedChanges() && 'What you typed stays.'];
  offer(
    'There Is a New Version',
    words.filter(Boolean).join(' '),
    { label: 'Later', color: 'dark', handler: close },
    { label: 'Load', color: 'primary', noDismiss: true, handler: () => void load() },
  );
  return true;
}
