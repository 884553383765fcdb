import type { Id } from '@/common/api/odata';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { onStateChange } from '@/common/router/current';

/** A panel that is swapped for another one of the same model. */
interface ReplacementPanelData {
  panelId: Id | null;
  /** The new panel is given the old programming, or its own is read. */
  action: '' | 'push' | 'pull';
  newSerialNumber: string;
  /** Brings the old panel back, once the new one has taken its place. */
  oldSerialNumber: string | null;
  /** The new panel has been connected. */
  initialConnectionCompleted: boolean;
  cancelled: boolean;
}

const cleanData = (): ReplacementPanelData => ({
  panelId: null,
  action: '',
  newSerialNumber: '',
  oldSerialNumber: null,
  initialConnectionCompleted: false,
  cancelled: false,
});

/** The replacement that is under way, if there is one. */
class ReplacePanel {
  replacementPanelData = cleanData();
  /** It ends with the user codes that the cloud stores. */
  canRestoreUserCodes = false;

  init(): void {
    this.replacementPanelData = cleanData();
  }
  setReplacementData(panelId: Id, action: 'push' | 'pull', newSerialNumber: string, canSaveUserCodes: boolean): void {
    this.replacementPanelData = { ...cleanData(), panelId, action, newSerialNumber };
    this.canRestoreUserCodes = canSaveUserCodes;
  }
  replacingPanel(): boolean {
    return this.replacementPanelData.action !== '';
  }
  cancelPanelReplacement(): void {
    this.init();
    this.replacementPanelData.cancelled = true;
  }

  signedOut(): void {
    this.init();
    this.canRestoreUserCodes = false;
  }
}

export const ReplacePanelService = service(ReplacePanel);

// Who leaves the page that carries it out gives it up.
onStateChange(({ next, nextParams }) => {
  const { panelId } = ReplacePanelService.replacementPanelData;
  const isThere = next === 'app.panel_programming.programming_full' && sameId(nextParams.panel_id, panelId);
  if (ReplacePanelService.replacingPanel() && !isThere) ReplacePanelService.init();
});
