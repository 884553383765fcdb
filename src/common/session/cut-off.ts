import { locks } from '@/common/connections/held-panels';
import { type FailedSave, showWithWayBack } from '@/common/forms/failed-saves';
import { notePlace } from '@/common/ui/leaving';
import { ownList } from './own-list';
import { UserService } from './user-service';

interface Begun extends FailedSave {
  /** When it was begun, as the same can be done twice. */
  readonly at: number;
}
const keyOf = ({ at, text }: Begun) => `${at} ${text}`;
/** What this user has begun on this device, until it has ended. */
const begun = () => ownList<Begun>('begun', keyOf);

/**
 * Does work that may leave no text behind, like a deletion. If the session or the program ends before it is done, the same
 * user reads the text after the next sign-in, with the way back.
 */
export async function orTellLater<T>(text: string, work: () => Promise<T>): Promise<T> {
  const isSignedIn = UserService.holdSession();
  const own = begun();
  const one = { at: Date.now(), text, place: { ...notePlace().place, typed: [] } };
  own.add(one);
  let hasEnded = () => {};
  const end = new Promise<void>((done) => {
    hasEnded = done;
  });
  void locks()?.request(keyOf(one), () => end);
  try {
    const done = await work();
    own.drop(keyOf(one));
    return done;
  } catch (failure) {
    if (isSignedIn()) own.drop(keyOf(one)); // it is shown now
    throw failure;
  } finally {
    hasEnded();
  }
}

/** To be called when a user has signed in, or the program has started again. */
export async function tellCutOff(): Promise<void> {
  const isStillIn = UserService.holdSession();
  const own = begun();
  async function tell(one: Begun): Promise<void> {
    await locks()?.request(keyOf(one), () => {}); // it may go on, also in another tab
    const isLeft = own.all().some((other) => keyOf(other) === keyOf(one));
    if (isLeft && isStillIn()) showWithWayBack({ ...one, answered: () => own.drop(keyOf(one)) });
  }
  await Promise.all(own.all().map(tell));
}
