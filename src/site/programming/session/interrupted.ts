/*
 * Keeps a note of a running replacement or restoration in the session storage, so that it can go
 * on after a reload. While the work runs, each change in the two services is copied into the note;
 * after a reload, resume puts the note back into them. The end of the work or of the scope erases
 * it. A reload ends the page without disposing of the scope, and so the note survives.
 */
import type { Id } from '@/common/api/odata';
import { sameId } from '@/common/lib/model';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { StorageSerializers, useSessionStorage } from '@vueuse/core';
import { onScopeDispose, watch } from 'vue';

const { backup } = PanelProgArchiveService.cache;

const workOn = (panelId: Id) => ({
  panelId,
  backupId: backup.data?.Id,
  isRestoring: PanelProgArchiveService.restoringPanel,
  canRestoreUserCodes: ReplacePanelService.canRestoreUserCodes,
  replacement: ReplacePanelService.replacingPanel() ? { ...ReplacePanelService.replacementPanelData } : undefined,
});
type Interrupted = ReturnType<typeof workOn>;

/** Lets the work on a panel go on after a reload of the page. Who leaves in another way gives it up. */
export function useInterrupted(panelId: Id) {
  // The serializer is named because the default null does not tell that objects are stored. The
  // synchronous flush writes each change before a reload can cut it off.
  const kept = useSessionStorage<Interrupted | null>('handover', null, {
    serializer: StorageSerializers.object,
    flush: 'sync',
  });
  const forget = () => {
    kept.value = null;
  };
  onScopeDispose(forget);

  return {
    /** Until the function that it answers is called. */
    note(): () => void {
      const stop = watch(
        () => workOn(panelId),
        (now) => {
          kept.value = now;
        },
        { immediate: true, flush: 'sync' },
      );
      return () => {
        // Stopped first, or a later change in the services would write the note again.
        stop();
        forget();
      };
    },
    /** True when there was something. */
    async resume(): Promise<boolean> {
      const was = kept.value;
      // Work that has already begun on this page goes before the note.
      const isNew = ReplacePanelService.replacingPanel() || PanelProgArchiveService.restoringPanel;
      if (!was || isNew || !sameId(was.panelId, panelId)) return false;
      const { backupId, isRestoring, replacement, canRestoreUserCodes } = was;
      if (!isRestoring && !replacement) return false; // given up
      // The restoration starts only after its backup has been loaded.
      if (backupId) await backup.load(backupId);
      if (isRestoring) await PanelProgArchiveService.restorePanel();
      else Object.assign(ReplacePanelService, { replacementPanelData: replacement, canRestoreUserCodes });
      return true;
    },
  };
}
