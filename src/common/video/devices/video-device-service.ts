import { JobService, type OnProgress, plainNotice } from '@/common/api/job-service';
import { notifying } from '@/common/api/notices';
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

/** What a new device begins with; a recorder brings the cameras that it has. */
function firstChannels({ device_type, channels }: VideoDevice): VideoChannel[] {
  if (device_type === 'camera') return [Object.assign(new VideoChannel(), { device_type })];
  if (device_type === 'dvr')
    return [1, 2, 3, 4].map((number) => new VideoChannel({ number, name: `Camera 0${number}` }));
  return channels;
}

class VideoDevices {
  /** Devices that somebody has tried to delete since the app was opened. */
  deleting: Id[] = [];
  /** Cameras that each system has, as of its last list. That may come before the system itself. */
  channelsIn: Record<Id, number> = {};

  /** Cameras that the system on the screen may still take. */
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

  /** Whether a device that is being edited may have one more, beside those that wait for its save. */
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

  /** By serial number or MAC address. */
  async searchAvailable(identifier: string, onProgress?: OnProgress): Promise<VideoDevice> {
    const { video_device } = await notifying(VideoDevicesV2API.search_available({ identifier }), onProgress);
    return new VideoDevice(video_device);
  }

  /** Adds a device that was found to the system. */
  async save(control_system_id: Id, device: VideoDevice, onProgress?: OnProgress) {
    device.channels = firstChannels(device);
    device.control_system_id = Number(control_system_id);
    try {
      const answer = await ControlSystemService.createVideoDevice(control_system_id, device.toJson());
      const made = new VideoDevice(answer.video_device);
      // Nobody waits for the settings of a new recorder.
      if (made.isGen2NVR) readSettings(made).catch(log.debug);
      return answer;
    } catch (failure) {
      onProgress?.(plainNotice('error'));
      throw failure;
    }
  }

  /** The device is reset to its factory settings. */
  delete(id: Id, onProgress?: OnProgress): Promise<unknown> {
    this.deleting.push(id);
    return notifying(VideoDevicesV2API.delete({ video_device_id: id }), onProgress);
  }
  isDeleting(id: Id | undefined): boolean {
    return this.deleting.some((one) => sameId(one, id));
  }
  /**
   * At the second try a device is removed from the system alone. A second-generation recorder is reset at every try, as it
   * would keep its owner's login: there `forceDelete` is a choice of its own.
   */
  remove(control_system_id: Id, { id, isGen2NVR }: VideoDevice): Promise<unknown> {
    const isForced = this.isDeleting(id) && !isGen2NVR;
    return isForced ? this.forceDelete(control_system_id, id!) : this.delete(id!);
  }

  /** Removes a device from the system alone. It is gone then, even if the list can't be read. */
  async forceDelete(control_system_id: Id, id: Id, onProgress?: OnProgress): Promise<unknown> {
    const answer = await VideoDevicesV2API.forceDelete({ video_device_id: id, force: true }).catch((failure) => {
      onProgress?.(plainNotice('error'));
      throw failure;
    });
    await notifying(this.getVideoDevices(control_system_id), onProgress).catch(log.debug);
    return answer;
  }
}

/** Has the cloud read what is set in a recorder. */
export async function readSettings(recorder: VideoDevice): Promise<void> {
  const { job } = await recorder.refresh();
  await JobService.process(job.uuid);
}

export const VideoDeviceService = service(VideoDevices);
