import { lastRun } from '@/common/lib/last-run';
import { shallowReactive } from 'vue';
import { tell } from './failures';

/** One of several things that a screen reads. */
export interface Reading<T> {
  /** As a sentence names it: "service requests". */
  readonly what: string;
  /** What was read last. It stays until there is something newer. */
  value: T | undefined;
  readonly hasFailed: boolean;
  readonly read: () => Promise<void>;
}

interface Options<T> {
  /**
   * What the user hears when it fails. Without it the page says so, in place of what it can't show; behind an older
   * answer a message does, unless this is empty.
   */
  readonly failed?: string;
  readonly first?: T;
  /** It is read when somebody asks for it. */
  readonly isLater?: boolean;
}

/** Reads at once. Late answers have no say, nor has a failure once the screen is left. `<when-read>` draws it. */
export function useReading<T>(
  what: string,
  call: () => Promise<T>,
  { failed, first, isLater }: Options<T> = {},
): Reading<T> {
  const begin = lastRun();
  const reading: Reading<T> = shallowReactive({
    what,
    value: first,
    hasFailed: false,
    async read(): Promise<void> {
      const isLate = begin();
      Object.assign(reading, { hasFailed: false });
      try {
        const value = await call();
        if (!isLate()) reading.value = value;
      } catch (failure) {
        if (isLate()) return;
        Object.assign(reading, { hasFailed: true });
        // Behind what was read before, nothing else would tell.
        tell(failure, failed ?? (reading.value === undefined ? undefined : `The ${what} could not be loaded`));
      }
    },
  });
  if (!isLater) void Promise.resolve().then(reading.read); // the set-up comes first
  return reading;
}
