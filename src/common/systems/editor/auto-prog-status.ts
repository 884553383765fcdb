import type { AutoProgrammingStatus } from '@/common/api/dealers';
import { onScopeDispose, ref } from 'vue';

export interface AutoProgStatus extends Partial<Omit<AutoProgrammingStatus, 'Status'>> {
  Status: AutoProgrammingStatus['Status'] | 'unknown';
}

const IN_PROGRESS: readonly string[] = ['new', 'scheduled', 'running', 'retry'];
const AUTO_PROG_CHECK_TIMES = 200;
const PAUSE = 3000;

/** How far the cloud is with programming a panel from a template: the last order for it, watched until it has ended. */
export function useAutoProgStatus(read: () => Promise<AutoProgStatus>) {
  const autoProgStatus = ref<AutoProgStatus>({ Status: 'unknown' });
  let watch = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function stopChecking(): void {
    watch++;
    clearTimeout(timer);
  }
  onScopeDispose(stopChecking);

  /** Resolves when the order is complete, rejects when it ended otherwise. A watch that is stopped never settles. */
  const checkAutoProgStatus = () =>
    new Promise<void>((done, fail) => {
      stopChecking();
      const mine = watch;

      async function ask(times: number): Promise<void> {
        try {
          const answer = await read();
          if (watch !== mine) return;
          autoProgStatus.value = answer;
          timer = setTimeout(() => goOn(times), PAUSE);
        } catch (failure) {
          if (watch !== mine) return;
          autoProgStatus.value = { Status: 'unknown' };
          fail(failure);
        }
      }
      function goOn(times: number): void {
        const { Status } = autoProgStatus.value;
        if (Status === 'complete') done();
        else if (!IN_PROGRESS.includes(Status)) fail(Status);
        else if (times < AUTO_PROG_CHECK_TIMES) void ask(times + 1);
      }
      void ask(0);
    });

  return { autoProgStatus, checkAutoProgStatus, stopChecking };
}
