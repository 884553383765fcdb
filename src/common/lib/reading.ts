import { reactive } from 'vue';
import { lastRun } from './last-run';
import { log } from './log';

/** One of several things that a page reads. While it is read anew, and when that fails, the last answer stays. */
export interface Reading<T> {
  value: T | undefined;
  readonly hasFailed: boolean;
  readonly read: () => Promise<void>;
}

export function useReading<T>(call: () => Promise<T>, first?: T): Reading<T> {
  const begin = lastRun();
  const reading = reactive({
    value: first,
    hasFailed: false,
    async read(): Promise<void> {
      const isLate = begin();
      try {
        const value = await call();
        if (!isLate()) Object.assign(reading, { value, hasFailed: false });
      } catch (failure) {
        log.debug('A list can not be read', failure);
        if (!isLate()) reading.hasFailed = true;
      }
    },
  });
  return reading as Reading<T>;
}
