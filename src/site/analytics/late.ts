import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { type ShallowRef, shallowRef } from 'vue';

/** What a screen has asked for and shows once it is there. */
export type Late<Answer> = Answer | 'failed' | undefined;

/** An answer that comes after the screen was left has no say. */
export function useLate() {
  const isLeft = lastRun()();
  return <Answer>(answer: Promise<Answer>): Readonly<ShallowRef<Late<Answer>>> => {
    const late = shallowRef<Late<Answer>>();
    answer.then(
      (found) => isLeft() || (late.value = found),
      (failure) => {
        log.error(failure);
        late.value = 'failed';
      },
    );
    return late;
  };
}

export const isThere = <Answer>(late: Late<Answer>): late is Answer => late !== undefined && late !== 'failed';
