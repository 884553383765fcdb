import { JobService, type OnProgress, plainNotice } from '@/common/api/job-service';
import { withProgress } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { type VideoDeviceRecord, VideoDevicesV2API } from '@/common/api/video';
import { VIDEO_CHANNEL_LIMITS } from '@/common/config/media';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { ControlSystemService } from '@/common/systems/control-system-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { VideoChannel } from './video-channel';
import { VideoDevice } from './video-device';

interface Devices {
  cameras: VideoDevice[];
  nvrs: VideoDevice[];
  dvrs: VideoDevice[];
}

/** The first channels of a new device. Recorders already have their cameras. */
function firstChannels({ device_type, channels }: VideoDevice): VideoChannel[] {
  if (device_type === 'camera') return [Object.assign(new VideoChannel(), { device_type })];
  if (device_type === 'dvr')
    return [1, 2, 3, 4].map((number) => new VideoChannel({ number, name: `Camera 0${number}` }));
  return channels;
}

class VideoDevices {
  /** The devices that the user has tried to delete since the application was opened. */
  deleting: Id[] = [];
  /** The number of cameras in each system, from its last list. It may be read before the system itself. */
  channelsIn: Record<Id, number> = {};

  /** The number of cameras that can still be added to the current system. */
  get left(): number {
    const { id, services_manager } = ControlSystemsService.currentControlSystem;
    const used = this.channelsIn[id!];
    if (used === undefined) return Infinity;
    return (VIDEO_CHANNEL_LIMITS[services_manager.video_service_level] ?? VIDEO_CHANNEL_LIMITS.standard) - used;
  }
  get canAddChannels(): boolean {
    return this.left > 0;
  }

  signedOut(): void {
    Object.assign(this, new VideoDevices());
  }

  /** Whether another camera can be added to the edited device, counting those that were not saved yet. */
  canAddTo({ channels }: Pick<VideoDevice, 'channels'>): boolean {
    const waiting = channels.filter(({ id, placeholder, _destroy }) => !id && !placeholder && !_destroy);
    return waiting.length < this.left;
  }

  async getVideoDevices(control_system_id: Id, onProgress?: OnProgress): Promise<Devices> {
    try {
      const all = (await ControlSystemService.getVideoDevices(control_system_id)).map((one) =>
        this.initVideoDevice(one),
      );
      const ofType = (type: VideoDevice['device_type']) => all.filter(({ device_type }) => device_type === type);
      const devices = { cameras: ofType('camera'), nvrs: ofType('nvr'), dvrs: ofType('dvr') };
      this.updateCanAddChannels(control_system_id, Object.values(devices).flat());
      return devices;
    } catch (failure) {
      onProgress?.(plainNotice('error'));
      throw failure;
    }
  }

  updateCanAddChannels(control_system_id: Id, devices: readonly VideoDevice[]): boolean {
    const used = devices.flatMap(({ channels }) => channels.filter(({ placeholder }) => !placeholder));
    this.channelsIn[control_system_id] = used.length;
    return this.canAddChannels;
  }

  initVideoDevice(record: Partial<VideoDeviceRecord>): VideoDevice {
    return new VideoDevice(record);
  }

  /** Finds an available device by its serial number or MAC address. */
  async searchAvailable(identifier: string, onProgress?: OnProgress): Promise<VideoDevice> {
    const { video_device } = await withProgress(VideoDevicesV2API.search_available({ identifier }), onProgress);
    return new VideoDevice(video_device);
  }

  /** Adds a found device to the system. */
  async save(control_system_id: Id, device: VideoDevice, onProgress?: OnProgress) {
    device.channels = firstChannels(device);
    device.control_system_id = Number(control_system_id);
    try {
      const answer = await ControlSystemService.createVideoDevice(control_system_id, device.toJson());
      const made = new VideoDevice(answer.video_device);
      // Reads the settings of a new recorder in the background.
      if (made.isGen2NVR) readSettings(made).catch(log.debug);
      return answer;
    } catch (failure) {
      onProgress?.(plainNotice('error'));
      throw failure;
    }
  }

  /** Deletes a device, which also resets it to its factory settings. */
  delete(id: Id, onProgress?: OnProgress): Promise<unknown> {
    this.deleting.push(id);
    return withProgress(VideoDevicesV2API.delete({ video_device_id: id }), onProgress);
  }
  isDeleting(id: Id | undefined): boolean {
    return this.deleting.some((one) => sameId(one, id));
  }
  /**
   * Deletes a device. At the second try, only removes it from the system, without resetting it. Second-generation
   * recorders are always reset, because they would keep the owner's login; for them the user has to choose
   * `forceDelete`.
   */
  remove(control_system_id: Id, { id, isGen2NVR }: VideoDevice): Promise<unknown> {
    const isForced = this.isDeleting(id) && !isGen2NVR;
    return isForced ? this.forceDelete(control_system_id, id!) : this.delete(id!);
  }

  /** Removes a device from the system without resetting it. Succeeds even if the list can't be read afterwards. */
  async forceDelete(control_system_id: Id, id: Id, onProgress?: OnProgress): Promise<unknown> {
    const answer = await VideoDevicesV2API.forceDelete({ video_device_id: id, force: true }).catch((failure) => {
      onProgress?.(plainNotice('error'));
      throw failure;
    });
    await withProgress(this.getVideoDevices(control_system_id), onProgress).catch(log.debug);
    return answer;
  }
}

/** Makes the cloud read the settings of a recorder. */
export async function readSettings(recorder: VideoDevice): Promise<void> {
  const { job } = await recorder.refresh();
  await JobService.process(job.uuid);
}

export const VideoDeviceService = service(VideoDevices);
