import { isUnanswered } from '@/common/api/http';
import type { AutoProgrammingStatus } from '@/common/api/templates';
import { log } from '@/common/lib/log';
import { onScopeDispose } from 'vue';
import { ControlSystemsService } from '../control-systems-service';
import type { SystemScreen } from './screen';

export interface AutoProgStatus extends Partial<Omit<AutoProgrammingStatus, 'Status'>> {
  Status: AutoProgrammingStatus['Status'] | 'unknown';
}

export interface AutoProgWatch {
  /** The status of the last order to program the panel from a template. */
  autoProgStatus: AutoProgStatus;
  /**
   * Watches the order. Resolves when it is complete, rejects if it ends in another way, and never settles after
   * `stopChecking`.
   */
  checkAutoProgStatus(): Promise<void>;
  stopChecking(): void;
}

/** Whether the template is on its way. Not if it is to be tried again, as a panel may be silent for hours. */
export const isOnItsWay = ({ Status }: AutoProgStatus): boolean => ['new', 'scheduled', 'running'].includes(Status);
const isInProgress = (order: AutoProgStatus) => isOnItsWay(order) || order.Status === 'retry';
const AUTO_PROG_CHECK_TIMES = 200;
const PAUSE = 3000;

export function autoProgWatch(screen: SystemScreen): AutoProgWatch {
  let watch = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function stopChecking(): void {
    watch++;
    clearTimeout(timer);
  }
  onScopeDispose(stopChecking);

  const checkAutoProgStatus = () =>
    new Promise<void>((done, fail) => {
      stopChecking();
      const mine = watch;
      let isKnown = false;

      async function ask(times: number): Promise<void> {
        try {
          const answer = await screen.dealerService.getAutoProgStatus(screen.panel.id!);
          if (watch !== mine) return;
          const wasInProgress = isInProgress(screen.autoProgStatus);
          screen.autoProgStatus = answer;
          isKnown = true;
          if (wasInProgress && !isInProgress(answer)) void ControlSystemsService.noteChanged(screen.panel.id!);
        } catch (failure) {
          if (watch !== mine) return;
          if (!isKnown) screen.autoProgStatus = { Status: 'unknown' };
          if (!isKnown && !isUnanswered(failure)) return fail(failure);
          log.debug('The state stays until it can be read again', failure);
        }
        timer = setTimeout(() => goOn(times), PAUSE);
      }
      function goOn(times: number): void {
        const { Status } = screen.autoProgStatus;
        if (isKnown && Status === 'complete') done();
        else if (isKnown && !isInProgress({ Status })) fail(Status);
        else if (times < AUTO_PROG_CHECK_TIMES) void ask(times + 1);
      }
      void ask(0);
    });

  return { autoProgStatus: { Status: 'unknown' }, checkAutoProgStatus, stopChecking };
}
