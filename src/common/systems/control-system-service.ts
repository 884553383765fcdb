/*
 * Wraps the cloud's calls for control systems and their video devices with progress reports, and
 * keeps the dashboard in step with them. After an edit record is read, or a system is created,
 * changed or deleted, the dashboard is made to reload; after a plain read only the one row is
 * corrected. These steps follow the answer, so a failed call causes no reload. Deleting is the
 * longest path: it checks first, then removes what belongs to the system, then the system itself.
 */
import { ignoreNotFound } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import { withProgress } from '@/common/api/notices';
import { type Id, idText } from '@/common/api/odata';
import {
  type ControlSystemAnswer,
  type ControlSystemBody,
  ControlSystemsV2API,
  CustomerControlSystemsV2API,
} from '@/common/api/systems';
import {
  ControlSystemsVideoDevicesV2API,
  type VideoDeviceBody,
  type VideoDeviceRecord,
  type VideoVerification,
} from '@/common/api/video';
import { tellOpenRequests } from '@/common/field-work/open-requests';
import { holdPage } from '@/common/lib/hold-page';
import { log } from '@/common/lib/log';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { mustStillHaveRight } from '@/common/session/still-may';
import { UserService } from '@/common/session/user-service';
import { removeVendorDevice, ThirdPartyVideoService } from '@/common/video/third-party-video-service';
import { ImagesService } from '@/common/api/images';
import { PanelProgArchiveService } from './panel-prog-archive-service';

/** Deletes everything that belongs to a system. Failures are only logged, as the system itself is deleted anyway. */
async function cleanUp(id: Id): Promise<void> {
  // If the list can't be read, an empty one stands in for it, so that images, backups and the
  // schedule are still deleted.
  const devices = await ThirdPartyVideoService.getDevices(id).catch((failure) => {
    log.error('The video devices of a system could not be read', failure);
    return [];
  });
  // All deletions start together and none waits for another. With two devices that makes five; if
  // one fails, the other four still run to their end and one entry is logged.
  const work = [
    ImagesService.ControlSystems.DestroyAll(id),
    ...devices.map((device) => removeVendorDevice({ ...device, control_system_id: Number(id) })),
    PanelProgArchiveService.deleteBackups(id),
    PanelProgArchiveService.deleteSchedule(id),
  ];
  for (const { reason } of (await Promise.allSettled(work)).filter((one) => one.status === 'rejected'))
    log.error('Something of a deleted system was left behind', reason);
}

/** The cloud's calls for control systems. */
export const ControlSystemService = {
  async new(customer_id: Id, onProgress?: OnProgress): Promise<ControlSystemAnswer> {
    const answer = await withProgress(CustomerControlSystemsV2API.new({ customer_id }), onProgress);
    // Starting values for the form. The answer must hold at least one panel.
    answer.control_system.panels[0].account_prefix = '1';
    answer.control_system.country = 'US';
    return answer;
  },

  async edit(customer_id: Id, control_system_id: Id, onProgress?: OnProgress): Promise<ControlSystemAnswer> {
    const answer = await withProgress(CustomerControlSystemsV2API.edit({ customer_id, control_system_id }), onProgress);
    DashboardDataService.forceDashboardReload();
    return answer;
  },

  // The customer's id is not used, so the system is found whichever customer it belongs to.
  // `readAnew` in the model relies on this to learn the new customer after a 404.
  show(_customerId: Id, control_system_id: Id, onProgress?: OnProgress): Promise<ControlSystemAnswer> {
    const reading = withProgress(ControlSystemsV2API.show({ control_system_id }), onProgress);
    const listed = reading.then(({ control_system: { name, customer_id, panels } }) => {
      // Without a panel or a readable version this is NaN, and the field is left out below, so the
      // correction carries no version. A version of "192" is passed on as the number 192.
      const version = Number(panels[0]?.software_version);
      return {
        control_system_name: name ?? '',
        customer_id,
        ...(version && { panel_software_version: version }),
      };
    });
    // Gets the promise and is not waited for; the caller receives the untouched answer.
    DashboardDataService.correct('control_system', control_system_id, listed);
    return reading;
  },

  async create(customer_id: Id, body: ControlSystemBody, onProgress?: OnProgress): Promise<ControlSystemAnswer> {
    const answer = await withProgress(CustomerControlSystemsV2API.create(body, { customer_id }), onProgress);
    DashboardDataService.forceDashboardReload();
    return answer;
  },

  async update(customer_id: Id, control_system_id: Id, body: ControlSystemBody, onProgress?: OnProgress) {
    const at = { customer_id, control_system_id };
    const answer = await withProgress(CustomerControlSystemsV2API.update(body, at), onProgress);
    DashboardDataService.forceDashboardReload();
    return answer;
  },

  destroy(id: Id, onProgress?: OnProgress): Promise<void> {
    const control_system_id = idText(id);
    // Read before the work starts, so the message at the end goes out for the dealer who was
    // active when the deletion was asked for.
    const { dealer_id } = UserService;
    async function work(): Promise<void> {
      // Photos and backups can't be restored. So first check that the system exists and may be deleted.
      const [system] = await Promise.all([
        ignoreNotFound(ControlSystemsV2API.show({ control_system_id })),
        mustStillHaveRight('canDeleteSystems'),
      ]);
      // A system that is not found skips the clean-up, but the call to delete it is still made. If
      // the right is gone, or the check fails in another way, `Promise.all` rejects and nothing at
      // all is deleted.
      if (system) await cleanUp(control_system_id);
      await ControlSystemsV2API.destroy({ control_system_id });
      DashboardDataService.forceDashboardReload();
      // Runs only after the cloud has deleted the system, and the caller doesn't wait for it.
      void tellOpenRequests(dealer_id, [id]);
    }
    // The page is held and the user counts as busy for the whole sequence, not just for the last
    // call.
    return UserService.whileBusy(withProgress(holdPage(work), onProgress));
  },

  video_verification_info: (control_system_id: Id, onProgress?: OnProgress): Promise<VideoVerification> =>
    withProgress(ControlSystemsV2API.video_verification_info({ control_system_id }), onProgress),

  async getVideoDevices(control_system_id: Id, onProgress?: OnProgress): Promise<VideoDeviceRecord[]> {
    const rows = await withProgress(ControlSystemsVideoDevicesV2API.show({ control_system_id }), onProgress);
    // Each row wraps its device in a `video_device` field; callers get the bare records.
    return rows.map(({ video_device }) => video_device);
  },
  newVideoDevice: (control_system_id: Id, onProgress?: OnProgress) =>
    withProgress(ControlSystemsVideoDevicesV2API.new({ control_system_id }), onProgress),
  createVideoDevice(control_system_id: Id, body: VideoDeviceBody, onProgress?: OnProgress) {
    body.tz_sync = false; // also changes the caller's record
    return withProgress(ControlSystemsVideoDevicesV2API.save(body, { control_system_id }), onProgress);
  },
};
