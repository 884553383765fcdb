import { showWithWayBack } from '@/common/forms/failed-saves';
import { notePlace } from '@/common/ui/leaving';
import { UserService } from './user-service';

/**
 * Does work that leaves no text behind, like a deletion. If the session ends before it is done, the same user reads the
 * text after the next sign-in, with the way back.
 */
export async function orTellLater<T>(text: string, work: () => Promise<T>): Promise<T> {
  const isSignedIn = UserService.holdSession();
  const { place } = notePlace();
  try {
    return await work();
  } catch (failure) {
    if (!isSignedIn()) showWithWayBack({ text, place: { ...place, typed: [] } });
    throw failure;
  }
}
