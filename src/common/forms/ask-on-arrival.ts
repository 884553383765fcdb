import { Popups } from '@/common/ui/popups';
import { untilArrived } from './failed-saves';

/** Asks a user who may be on the way to another screen, which would close the question. */
export async function askOnArrival(...question: Parameters<typeof Popups.confirm>): Promise<boolean> {
  await untilArrived();
  return Popups.confirm(...question);
}
