import type { Unread } from '@/common/programming/restoring/restore';
import type { Effects } from '@/common/programming/restoring/restore-effects';
import type { Id } from '@/common/api/odata';
import { tabStore } from '@/common/device/tab-store';
import { service } from '@/common/lib/service';
import type { Panel } from '@/common/programming/panel';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { until } from '@vueuse/core';
import type { LoadedBackup } from './panel-prog-archive-service';
import { unsentPanels } from './unsent-panels';

/** The replacement of a panel by another one of the same model. */
interface Replaced {
  readonly newSerialNumber: string;
  /** Needed to return to the old panel. */
  readonly oldSerialNumber: string | null;
  /** Whether the cloud has stored the user codes, even if the backup does not contain them. */
  readonly canRestoreUserCodes: boolean;
  /** Whether the system's record was given the new serial number. If it has another one, a colleague has changed it. */
  readonly isNumberSaved?: boolean;
  /** Whether the new panel has been connected. */
  readonly initialConnectionCompleted: boolean;
}

/** An unfinished replacement or restore. */
export interface ReplacementPanelData {
  readonly panelId: Id;
  /**
   * "push" sends the old programming to a new panel, "pull" reads the new panel's own. "restore" sends a backup to the
   * existing panel.
   */
  readonly action: 'push' | 'pull' | 'restore';
  /** The backup that is sent. Missing if the latest programming is sent, and the old panel had no backup. */
  readonly backupId?: number;
  /**
   * The old panel's latest programming is sent, which may be newer than the backup. After a reload only the backup is
   * left if the browser could not keep it.
   */
  readonly isLatest?: boolean;
  /** Set if the old panel could not be read before. */
  readonly unread?: Unread;
  readonly replaced?: Replaced;
  /** What an older programming changes for people. */
  readonly effects?: Effects;
}

const joined = (...lists: (readonly string[])[]) => [...new Set(lists.flat())];

const STORAGE_KEY = 'panel_replacements';

/** All unfinished replacements and restores of panels. */
class ReplacePanel {
  /** By panel. Kept over a reload of the page, to continue replacements that it has interrupted. */
  replacementPanelData = JSON.parse(tabStore.get(STORAGE_KEY) ?? '{}') as Record<Id, ReplacementPanelData>;
  /** The running step, by panel. If there is none, the user decides how to continue. */
  steps: Record<Id, 'connecting' | 'sending' | 'reading'> = {};
  /** The backups that are sent, by panel. */
  backups: Record<Id, LoadedBackup> = {};
  /** The latest programming of replaced panels, by panel. */
  latest: Record<Id, Panel> = {};

  setReplacementData(record: ReplacementPanelData, backup?: LoadedBackup): void {
    unsentPanels().add(record.panelId); // a sign-out drops the rest
    if (backup) this.backups[record.panelId] = backup;
    this.replacementPanelData[record.panelId] = { ...record, backupId: backup?.Id ?? record.backupId };
    this.keep();
  }
  /** Notes how far the replacement has come. */
  noteProgress(panelId: Id, progress: Partial<Replaced>): void {
    const record = this.replacementPanelData[panelId];
    if (record?.replaced) this.setReplacementData({ ...record, replaced: { ...record.replaced, ...progress } });
  }
  /**
   * Notes what is changed for people. The second try finds a panel that is half empty, so who gets access stays as the
   * first one has found it.
   */
  noteEffects(panelId: Id, found: Effects): void {
    const record = this.replacementPanelData[panelId];
    if (!record) return;
    const { admitted, extended, shutOut, dropped } = record.effects ?? found;
    const effects = {
      admitted,
      extended,
      shutOut: joined(shutOut, found.shutOut),
      dropped: joined(dropped, found.dropped),
    };
    this.setReplacementData({ ...record, effects });
  }
  replacingPanel(panelId: Id): boolean {
    return panelId in this.replacementPanelData;
  }
  /** After a reload, nothing may be left of old programming that had no backup. */
  isLost(panelId: Id): boolean {
    const { action, backupId } = this.replacementPanelData[panelId];
    return action === 'push' && backupId === undefined && !this.latest[panelId] && !unsentPanels().keeps(panelId);
  }
  /** To be called when the replacement has ended or the user gives it up. */
  init(panelId: Id): void {
    unsentPanels().drop(panelId);
    delete this.replacementPanelData[panelId];
    delete this.steps[panelId];
    delete this.backups[panelId];
    delete this.latest[panelId];
    this.keep();
  }

  keep(): void {
    tabStore.set(STORAGE_KEY, JSON.stringify(this.replacementPanelData));
  }
  /** What is unfinished stays: if the same user signs in again, they can continue. */
  signedOut(): void {
    const cutOff = Object.keys(this.steps);
    if (cutOff.length) void tellCutOff(cutOff);
    Object.assign(this, { backups: {}, latest: {} });
  }
  forgetUser(): void {
    Object.assign(this, { replacementPanelData: {}, steps: {} });
  }
}

export const ReplacePanelService = service(ReplacePanel);

/** Tells how to go on with these panels, until the user does. */
async function tellCutOff(panels: readonly Id[]): Promise<void> {
  function tell(how: string, over: Promise<unknown>): void {
    const text = `A panel was still being programmed when the session ended. ${how} from the page of its system.`;
    alerts.push({ type: 'error', text, stays: true, until: over });
  }
  const isWaiting = () => panels.some((id) => ReplacePanelService.replacingPanel(id) && !ReplacePanelService.steps[id]);
  const signedIn = until(() => UserService.user !== undefined).toBe(true);
  tell('Sign in again to go on', signedIn);
  await signedIn;
  if (isWaiting()) tell('Go on', until(isWaiting).toBe(false));
}
