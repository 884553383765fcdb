import type { JobGroupWithJobs } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { AvailableUpdates, type PanelFirmware } from '@/common/api/updates';
import { UserService } from '@/common/session/user-service';
import { newestFirst } from '@/common/updates/firmware';
import { orderUpdate } from '@/common/updates/order-update';

/** Orders the update of one panel among many, without following its progress. Each panel needs a factory of its own. */
export class RemoteUpdateFactory {
  activePanelId?: Id;
  /** The firmware that is offered to the panel, the newest first. */
  availableUpdates: readonly PanelFirmware[] = [];

  initialize(panelID: Id): void {
    this.activePanelId = panelID;
  }

  async getAvailableUpdates(): Promise<readonly PanelFirmware[]> {
    const offers = await AvailableUpdates.query({ id: this.activePanelId });
    this.availableUpdates = offers.map(({ panel_firmware }) => panel_firmware).toSorted(newestFirst);
    return this.availableUpdates;
  }

  /** The versions and names are only shown in the lists of updates. */
  async updatePanel(
    fromVersion: string,
    toVersion: string,
    customerName?: string,
    systemName?: string,
    availableUpdateObject: PanelFirmware | undefined = this.availableUpdates[0],
  ): Promise<JobGroupWithJobs> {
    if (!availableUpdateObject) throw new Error('There is no firmware for this panel');
    const GroupData = this.getGroupData(fromVersion, toVersion, customerName, systemName);
    return orderUpdate(this.activePanelId!, availableUpdateObject, { GroupClass: 'BULK', GroupData });
  }

  getGroupData(fromVersion: string, toVersion: string, customerName?: string, systemName?: string): string {
    return JSON.stringify({
      customer_name: customerName || UserService.customerInfo?.name || '-----',
      control_system_name: systemName || UserService.controlSystem?.name || '-----',
      from_version: fromVersion,
      to_version: toVersion,
    });
  }
}
