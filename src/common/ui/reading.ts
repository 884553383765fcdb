import { lastRun } from '@/common/lib/last-run';
import { shallowReactive } from 'vue';
import { showFailure } from './failures';

/** Data that a screen has read or is reading. */
export interface Reading<T> {
  /** Names the data in messages: "service requests". */
  readonly what: string;
  /** The last answer. It stays while the data is read again. */
  value: T | undefined;
  readonly hasFailed: boolean;
  /** What the user can do about the failure, besides trying again. */
  readonly advice: string;
  readonly read: () => Promise<void>;
}

interface Options<T> {
  /**
   * The message if reading fails. By default `<when-read>` shows the failure in place of the content, and a message
   * only appears if an older answer is still shown. An empty text prevents that message.
   */
  readonly failed?: string;
  readonly first?: T;
  /** Reads nothing until `read()` is called. */
  readonly isLater?: boolean;
}

/** Where the cloud has answered, the connection is not to blame. */
const adviceOn = (failure: unknown): string =>
  (failure as { status?: unknown } | null)?.status === -1 ? 'Check the connection.' : '';

/**
 * Reads at once, to be shown by `<when-read>`. Ignores an answer if a newer read has begun or the user has left the
 * screen.
 */
export function useReading<T>(
  what: string,
  call: () => Promise<T>,
  { failed, first, isLater }: Options<T> = {},
): Reading<T> {
  const begin = lastRun();
  const reading = shallowReactive<{ -readonly [Part in keyof Reading<T>]: Reading<T>[Part] }>({
    what,
    value: first,
    hasFailed: false,
    advice: '',
    async read(): Promise<void> {
      const isLate = begin();
      reading.hasFailed = false;
      try {
        const value = await call();
        if (!isLate()) reading.value = value;
      } catch (failure) {
        if (isLate()) return;
        reading.hasFailed = true;
        reading.advice = adviceOn(failure);
        // While an older answer is shown, only a message can tell of the failure.
        showFailure(failure, failed ?? (reading.value === undefined ? undefined : `The ${what} could not be loaded`));
      }
    },
  });
  if (!isLater) void Promise.resolve().then(reading.read); // after the component's set-up
  return reading;
}
