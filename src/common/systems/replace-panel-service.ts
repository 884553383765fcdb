import type { Id } from '@/common/api/odata';
import { tabStore } from '@/common/device/tab-store';
import { service } from '@/common/lib/service';
import { alerts } from '@/common/ui/alerts';
import type { LoadedBackup } from './panel-prog-archive-service';

/** Another panel of the same model takes the place of the old one. */
interface Replaced {
  readonly newSerialNumber: string;
  /** Brings the old panel back. */
  readonly oldSerialNumber: string | null;
  /** The cloud keeps the user codes, whether the backup holds them or not. */
  readonly canRestoreUserCodes: boolean;
  /** The new panel has been connected. */
  readonly initialConnectionCompleted: boolean;
}

/** What a panel is to get, until it has all of it. */
export interface ReplacementPanelData {
  readonly panelId: Id;
  /** A new panel is given the old programming, or its own is read. "restore" sends a backup to the panel that is there. */
  readonly action: 'push' | 'pull' | 'restore';
  /** Holds what is sent. */
  readonly backupId?: number;
  readonly replaced?: Replaced;
}

const CUT_OFF =
  'A panel was still being programmed when the session ended. Send it a backup from the page of its system.';
const KEPT = 'panel_replacements';

/** The panels that are being given their programming, or still wait for it. */
class ReplacePanel {
  /** By panel. What a reload of the page cuts off is known behind it. */
  replacementPanelData = JSON.parse(tabStore.get(KEPT) ?? '{}') as Record<Id, ReplacementPanelData>;
  /** What is done just now, by panel. Where nothing is, the user decides how it goes on. */
  steps: Record<Id, 'connecting' | 'sending' | 'reading'> = {};
  /** What is sent, by panel. */
  backups: Record<Id, LoadedBackup> = {};

  setReplacementData(record: ReplacementPanelData, backup?: LoadedBackup): void {
    if (backup) this.backups[record.panelId] = backup;
    this.replacementPanelData[record.panelId] = { ...record, backupId: backup?.Id ?? record.backupId };
    this.keep();
  }
  replacingPanel(panelId: Id): boolean {
    return panelId in this.replacementPanelData;
  }
  /** Nobody stored the user codes of the old panel, so the new one can't get them. */
  lacksCodes(panelId: Id): boolean {
    const { replaced } = this.replacementPanelData[panelId];
    return replaced?.canRestoreUserCodes === false && !this.backups[panelId].CodesStored;
  }
  /** The panel has everything, or the user gives it up. */
  init(panelId: Id): void {
    delete this.replacementPanelData[panelId];
    delete this.steps[panelId];
    delete this.backups[panelId];
    this.keep();
  }

  keep(): void {
    tabStore.set(KEPT, JSON.stringify(this.replacementPanelData));
  }
  signedOut(): void {
    if (Object.keys(this.steps).length) alerts.push({ type: 'error', text: CUT_OFF, stays: true });
    Object.assign(this, { replacementPanelData: {}, steps: {}, backups: {} });
    this.keep();
  }
}

export const ReplacePanelService = service(ReplacePanel);
