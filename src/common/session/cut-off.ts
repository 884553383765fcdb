import { type FailedSave, showWithWayBack } from '@/common/forms/failed-saves';
import { notePlace } from '@/common/ui/leaving';
import { ownList } from './own-list';
import { UserService } from './user-service';

/** What this user has begun on this device, until it has ended. */
const begun = () => ownList<FailedSave>('begun', ({ text }) => text);

/**
 * Does work that may leave no text behind, like a deletion. If the session or the program ends before it is done, the same
 * user reads the text after the next sign-in, with the way back.
 */
export async function orTellLater<T>(text: string, work: () => Promise<T>): Promise<T> {
  const isSignedIn = UserService.holdSession();
  const own = begun();
  own.add({ text, place: { ...notePlace().place, typed: [] } });
  try {
    const done = await work();
    own.drop(text);
    return done;
  } catch (failure) {
    if (isSignedIn()) own.drop(text); // it is shown now
    throw failure;
  }
}

/** To be called when a user has signed in, or the program has started again. */
export function tellCutOff(): void {
  const own = begun();
  for (const save of own.all()) {
    own.drop(save.text);
    showWithWayBack(save);
  }
}
