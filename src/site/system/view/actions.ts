import type { Id } from '@/common/api/odata';
import { HarbrookBannerApi, PanelV2API, SensorResetAPI } from '@/common/api/panels';
import { ModemFirmwareAPI } from '@/common/api/updates';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { alerts } from '@/common/ui/alerts';

/** Tells how it ended, and whether it went well. */
async function tell(work: Promise<unknown>, done: string, failed: string): Promise<boolean> {
  try {
    await work;
    if (done) alerts.push({ type: 'success', text: done });
    return true;
  } catch (json) {
    alerts.push({ type: 'error', text: failed, json });
    return false;
  }
}

export const sensorResetButton = (panel_id: Id) =>
  tell(SensorResetAPI.resetSensor({ panel_id }), 'Sensor Reset Sent', 'Error Sending Sensor Reset');

/** Has the cloud end its connection to the panel. */
export const disconnect = (panel_id: Id) =>
  tell(PanelProgrammingService.disconnect({ panel_id }), 'Disconnect Sent', 'Error disconnecting panel');

/** The modem takes its new firmware once the panel is disconnected. */
export async function sendFirmwareUpdate(panel_id: Id): Promise<void> {
  if (!(await tell(ModemFirmwareAPI.updateFirmware({ panel_id }), '', 'Error updating modem firmware'))) return;
  await new Promise((passed) => setTimeout(passed, 1000));
  alerts.push({ type: 'success', text: 'Firmware Update Sent' });
  await tell(PanelV2API.disconnect({ panel_id }), 'Panel Disconnect Sent', 'Error disconnecting panel');
}

const banner = 'banner_1';
/** On all its keypads. */
export const harbrookSendBanner = (panel_id: Id) =>
  tell(HarbrookBannerApi.bannerSend({ panel_id, banner }), 'Banner Sent', 'Banner Send Unsuccessful');
export const harbrookClearBanner = (panel_id: Id) =>
  tell(
    HarbrookBannerApi.bannerClear({ panel_id, banner, clear: 'clear' }),
    'Banner Cleared',
    'Banner Clear Unsuccessful',
  );
