import type { Id } from '@/common/api/odata';
import { gate } from '@/common/programming/gate';
import type { Panel } from '@/common/programming/panel';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { guardWork } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { getCurrentScope } from 'vue';
import { useInterrupted } from './interrupted';
import type { WayOn } from './way-on';

const QUESTION = {
  title: 'Leave Now?',
  text: 'The panel is still being programmed. If you leave, it may keep only a part of its programming.',
  ok: 'Leave',
  cancel: 'Stay',
} as const;

/** Asks whether to try again. Who has left is not asked. */
export type AskAgain = (title: string, words: string) => Promise<boolean>;
type Work = (panel: Panel, askAgain: AskAgain, isResumed: boolean) => Promise<WayOn>;

async function findWork({ panel_id }: Panel): Promise<Work | undefined> {
  if (gate.replacementOf(panel_id!)) return (await import('./replacement')).replacePanel;
  if (gate.backupOf(panel_id!)?.isRestoring) return (await import('./restore')).restoreFromBackup;
  return undefined;
}

/**
 * What may have to end before a panel can be programmed here: a new panel takes over the old one's programming, or a backup
 * goes back. `carryOut` answers the way on, or nothing where nothing was to be done.
 */
export function useHandover(panelId: Id) {
  const scope = getCurrentScope()!;
  const interrupted = useInterrupted(panelId);
  let isWorking = false;
  let isResumed = false;
  guardWork(() => isWorking, QUESTION);
  const askAgain: AskAgain = async (title, words) => scope.active && Popups.confirm(title, words, 'Retry');

  async function carryOut(panel: Panel): Promise<WayOn | undefined> {
    const work = await findWork(panel);
    if (!work || isWorking) return undefined;
    isWorking = true;
    panel.allConceptsBusy = true;
    const end = interrupted.note();
    try {
      const wayOn = await work(panel, askAgain, isResumed);
      return scope.active ? wayOn : undefined;
    } finally {
      isWorking = false;
      end();
      if (scope.active) {
        ReplacePanelService.init();
        PanelProgArchiveService.cache.backup.clear(false);
      }
    }
  }

  return {
    /** What a reload of the page has cut off goes on. */
    async resume(): Promise<void> {
      if (!isWorking) isResumed ||= await interrupted.resume();
    },
    carryOut,
  };
}
