import { tabStore } from '@/common/device/tab-store';
import { fromText, toText } from '@/common/lib/as-text';
import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import { dropWithScreen, giveBack, isTyped, type NotedPlace, noteWritten, takeTyped } from '@/common/ui/leaving';
import { offer } from '@/common/ui/popups';
import { type Left, leaveAt, leftPlace } from './way-back';

// An update of the site takes the files of the version before away. A page that was open by then fetches no more screens.

/** The page's first script has a new name with every change of any file. */
async function compare(): Promise<boolean> {
  const running = document.querySelector('script[type=module]')!.getAttribute('src')!;
  const answer = await fetch('', { cache: 'no-store', signal: AbortSignal.timeout(5000) });
  const page = await answer.text();
  return page.includes('<script type="module"') && !page.includes(running);
}

let comparing: Promise<boolean> | undefined;
/** The server has another version than this one. False also where it does not answer. */
export function isOutdated(): Promise<boolean> {
  comparing ??= compare()
    .catch(() => false)
    .finally(() => {
      comparing = undefined;
    });
  return comparing;
}

/** What a reload would cost: what is typed here, and what waits for somebody to sign in again. */
interface Waiting {
  readonly address: string;
  readonly email?: string;
  readonly typed: NotedPlace['typed'];
  readonly left?: Left;
  readonly hadFiles: boolean;
}
const NAME = 'typed';

const isFile = (edit: unknown) => Array.isArray(edit) && edit[0] instanceof Blob;
const withoutFiles = (typed: NotedPlace['typed']): NotedPlace['typed'] =>
  typed.map(([name, edits]) => [name, edits.filter((edit) => !isFile(edit))]);

async function write(): Promise<void> {
  const [typed, left] = [[...takeTyped()], leftPlace()];
  const waiting: Waiting = {
    address: location.href,
    email: tabStore.get('email'),
    typed: withoutFiles(typed),
    left: left && { ...left, typed: withoutFiles(left.typed) },
    hadFiles: [...typed, ...(left?.typed ?? [])].some(([, edits]) => edits.some(isFile)),
  };
  await tabStore.seal(NAME, toText(waiting));
}

/** After the reload: the same person finds it at the same place. */
export function takeBack(): void {
  const { address, email, typed, left, hadFiles } = fromText(tabStore.get(NAME)!) as Waiting;
  if (address === location.href && email === tabStore.get('email')) {
    giveBack(typed);
    leaveAt(left);
    if (hadFiles) alerts.push({ type: 'warning', text: 'Choose your file again: it was too large to be kept.' });
  }
  const forget = () => {
    tabStore.drop(NAME);
    dropWithScreen();
  };
  // A first screen that fails is loaded once more.
  states.vueRouter.isReady().then(forget, log.debug);
}

/** Nothing is under way that asks before the page is closed. */
export const isFree = (): boolean => dispatchEvent(new Event('beforeunload', { cancelable: true }));

async function load(): Promise<void> {
  try {
    await write();
  } catch (failure) {
    log.debug(failure);
    return location.reload(); // the browser asks whether that may be lost
  }
  noteWritten(true);
  if (isFree()) return location.reload();
  noteWritten(false);
  tabStore.drop(NAME);
  alerts.push({ type: 'error', text: 'Something is still being saved. Load the new version after that.' });
}

let isOffered = false;
/** True when there is a new version: the user is told, and may load it. */
export async function offerIfThere(): Promise<boolean> {
  if (!(await isOutdated())) return false;
  if (isOffered) return true;
  isOffered = true;
  const close = () => {
    isOffered = false; // until something is missing again
  };
  const words = ['Load it to go on where you are.', isTyped() && 'What you typed stays.'];
  offer(
    'There Is a New Version',
    words.filter(Boolean).join(' '),
    { label: 'Later', color: 'dark', handler: close },
    { label: 'Load', color: 'primary', noDismiss: true, handler: () => void load() },
  );
  return true;
}
