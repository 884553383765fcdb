/*
 * Handles the records and photos of systems that took the place of another maker's. Records go
 * through the API objects with dealer and system ids as parameters; the photo goes to the image
 * server as form data.
 */
import { type CompetitorUpgrade, CompetitorUpgradeAPI, CompetitorUpgradeAuditAPI } from '@/common/api/systems';
import { send } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';

/** Systems that have replaced one of another maker, with the photos that prove it. */
export const CompetitorUpgradeService = {
  getAudit: () => CompetitorUpgradeAuditAPI.getCompUpgrades(),
  getCompUpgradeInfo: (dealer_id: Id, control_system_id: Id) =>
    CompetitorUpgradeAPI.getCompUpgrade({ dealer_id, control_system_id }),
  sendRebateInfo: (dealer_id: Id, control_system_id: Id, record: CompetitorUpgrade) =>
    CompetitorUpgradeAPI.sendRebateInfo(record, { dealer_id, control_system_id }),
  changeRebateInfo: (dealer_id: Id, control_system_id: Id, record: CompetitorUpgrade) =>
    CompetitorUpgradeAPI.changeRebateInfo(record, { dealer_id, control_system_id }),

  /** Stores the photo and returns its address. */
  async uploadImage(dealer_id: Id, control_system_id: Id, photo: Blob): Promise<string> {
    const body = new FormData();
    // The server's field name for the photo, not a file name.
    body.append('Competitor', photo);
    const url = `${PROPS.imageApiUrl}/api/v1/CompetitorUpgrades/Dealer/${dealer_id}/ControlSystem/${control_system_id}`;
    // The answer is a path on the image server, so the same base address is put before it to make
    // it complete.
    return `${PROPS.imageApiUrl}${await send<string>({ method: 'POST', url, body })}`;
  },
};
