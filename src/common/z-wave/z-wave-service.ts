import { ignoreNotFound } from '@/common/api/http';
import { JobService, type OnProgress } from '@/common/api/job-service';
import type { JobAnswer, JobDetails } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { ZWaveAPI, type ZWaveSetup } from '@/common/api/panels';
import { service } from '@/common/lib/service';

async function follow(asked: Promise<JobAnswer>, onProgress?: OnProgress): Promise<JobAnswer> {
  const { job } = await asked;
  return JobService.process(job.uuid, onProgress);
}

/**
 * The Z-Wave devices of a panel. Except for the list, these calls are jobs of the panel, and resolve when it has
 * finished.
 */
class ZWave {
  /** The progress of the last device that was added, removed or renamed. */
  status = '';
  details: JobDetails | undefined;

  init(): void {
    this.status = '';
    this.details = undefined;
  }

  async getDevices(panel_id: Id): Promise<ZWaveSetup[]> {
    const devices: ZWaveSetup[] = [];
    for (let page = 1; ; page++) {
      const more = await ZWaveAPI.indexZwave({ panel_id, page });
      if (!more.length) return devices;
      devices.push(...more);
    }
  }

  refreshDevices(panel_id: Id, onProgress?: OnProgress): Promise<JobAnswer> {
    this.init();
    return follow(ZWaveAPI.refreshZwave({ panel_id }), onProgress);
  }

  /** Adds a device. The panel waits until somebody presses the button on the device. */
  addDevice(panel_id: Id, name: string, onProgress?: OnProgress): Promise<JobAnswer> {
    this.init();
    if (!name.trim()) return Promise.reject();
    return follow(ZWaveAPI.save({ zwave_setup: { name } }, { panel_id }), this.noting(onProgress));
  }

  /** Removes the device whose button is pressed. */
  removeDevice(panel_id: Id, onProgress?: OnProgress): Promise<JobAnswer> {
    return follow(ZWaveAPI.delete({ panel_id }), this.noting(onProgress));
  }

  /** Removes a device that no longer responds. */
  forceRemoveDevice(panel_id: Id, device_id: Id, onProgress?: OnProgress): Promise<unknown> {
    return ignoreNotFound(follow(ZWaveAPI.delete({ panel_id, device_id }), onProgress));
  }

  renameDevice(panel_id: Id, device_id: Id, name: string, onProgress?: OnProgress): Promise<JobAnswer> {
    if (!name.trim()) return Promise.reject();
    return follow(ZWaveAPI.updateZwave({ zwave_setup: { name } }, { panel_id, device_id }), (notice) => {
      this.status = notice.status;
      onProgress?.(notice);
    });
  }

  private noting(onProgress?: OnProgress): OnProgress {
    return (notice) => {
      this.status = notice.status;
      this.details = notice.details;
      onProgress?.(notice);
    };
  }
}
export const ZWaveService = service(ZWave);
