import type { Id } from '@/common/api/odata';
import { service } from '@/common/lib/service';

/** A panel that is swapped for another one of the same model. */
interface ReplacementPanelData {
  panelId: Id | null;
  /** The new panel is given the old programming, or its own is read. */
  action: '' | 'push' | 'pull';
  newSerialNumber: string;
  /** The new panel has been connected. */
  initialConnectionCompleted: boolean;
  cancelled: boolean;
}

const cleanData = (): ReplacementPanelData => ({
  panelId: null,
  action: '',
  newSerialNumber: '',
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
