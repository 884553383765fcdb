import { holdPage } from '@/common/lib/hold-page';
import { wait } from '@/common/lib/wait';
import type { Id } from '@/common/api/odata';
import { HarbrookBannerApi, PanelV2API, SensorResetAPI } from '@/common/api/panels';
import { ModemFirmwareAPI } from '@/common/api/updates';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';

/** Shows a message when the work is done, or when it has failed. */
async function telling(work: Promise<unknown>, done: string, failed: string): Promise<void> {
  await named(failed, work);
  alerts.push({ type: 'success', text: done });
}

export const sensorResetButton = (panel_id: Id) =>
  telling(SensorResetAPI.resetSensor({ panel_id }), 'Sensor Reset Sent', 'Error Sending Sensor Reset');

/** Makes the cloud end its connection to the panel. */
export const disconnect = (panel_id: Id) =>
  telling(PanelProgrammingService.disconnect({ panel_id }), 'Disconnect Sent', 'Error disconnecting panel');

/** The modem installs its new firmware only after the panel was disconnected. */
export const sendFirmwareUpdate = (panel_id: Id): Promise<void> =>
  holdPage(async () => {
    await named('Error updating modem firmware', ModemFirmwareAPI.updateFirmware({ panel_id }));
    await wait(1000);
    alerts.push({ type: 'success', text: 'Firmware Update Sent' });
    await telling(PanelV2API.disconnect({ panel_id }), 'Panel Disconnect Sent', 'Error disconnecting panel');
  });

const banner = 'banner_1';
/** Shows the banner on all keypads of the panel. */
export const harbrookSendBanner = (panel_id: Id) =>
  telling(HarbrookBannerApi.bannerSend({ panel_id, banner }), 'Banner Sent', 'Banner Send Unsuccessful');
export const harbrookClearBanner = (panel_id: Id) =>
  telling(
    HarbrookBannerApi.bannerClear({ panel_id, banner, clear: 'clear' }),
    'Banner Cleared',
    'Banner Clear Unsuccessful',
  );
