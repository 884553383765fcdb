import { HttpFailure } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import type { JobAnswer } from '@/common/api/jobs';
import { withProgress } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { saveEdits } from '@/common/api/save-edits';
import {
  type VideoChannel as ChannelRecord,
  type VideoDeviceBody,
  type VideoDeviceRecord,
  VideoDevicesV2API,
} from '@/common/api/video';
import { liveRecord } from '@/common/lib/live-record';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { deviceBody, type DeviceSettings, settingsOf } from './device-body';
import { isSameCamera, VideoChannel } from './video-channel';

/** A camera that a recorder reaches at an address in the local network. */
export interface RemoteCameraForm {
  name: string;
  ip_address: string;
  port: string | number;
  /** Null until the user has chosen a type. */
  camera_type: 'velsor_hikvision' | 'standard_hikvision' | 'other' | null;
  username?: string | null;
  password?: string | null;
  /** The free position for the camera, if the recorder has fixed positions. */
  number?: number;
}

const CONVERTER_INPUTS = [1, 2, 3, 4];
const emptyInput = (number: number) => ({ name: `Channel ${number} (Placeholder)`, number, placeholder: true });

/**
 * A camera that records alarms can't have a schedule as well. If a colleague has chosen the other one, the later choice
 * counts.
 */
function withOneRecording<C extends Partial<VideoChannel>>(merged: C, shown: readonly C[]): C {
  if (!merged.record_on_alarm || merged.events_enabled !== 'scheduled') return merged;
  const { record_on_alarm, events_enabled } = shown.find(({ id }) => id === merged.id) ?? merged;
  return { ...merged, record_on_alarm, events_enabled };
}

const MINUTE = 60_000;
/** The messages for a device that is not ready, by the minutes since it last checked in. */
const OFFLINE: readonly (readonly [minutes: number, message: string])[] = [
  [5, 'The device cannot check-in, please verify the device has internet connectivity.'],
  [
    3,
    'The device cannot create a Video VPN connection.  Please verify port UDP 1194 is open and the internet connection is stable.',
  ],
  [-Infinity, 'The device is still attempting to connect.  Please try again in 2 minutes.'],
];

/** A camera, recorder or converter made by the maker itself. */
export class VideoDevice extends liveRecord<Omit<VideoDeviceRecord, 'channels'>>() {
  channels: VideoChannel[] = [];
  test_status = 'Test Connection';
  testing = false;
  deleting = false;
  /** A second-generation recorder, which has fixed positions for cameras and makes many settings itself. */
  isGen2NVR = false;

  constructor(record?: Partial<VideoDeviceRecord> | null) {
    super();
    if (record) this.extendMe(record);
  }

  extendMe({ channels = [], ...record }: Partial<VideoDeviceRecord>): void {
    Object.assign(this, record);
    this.isGen2NVR = this.device_type === 'nvr' && Number(this.generation) >= 2;
    this.channels = this.parseChannels(channels);
  }

  /** Creates the channels. A converter always has four. */
  parseChannels(records: readonly ChannelRecord[]): VideoChannel[] {
    const all =
      this.device_type === 'dvr'
        ? CONVERTER_INPUTS.map((number) => records.find((one) => Number(one.number) === number) ?? emptyInput(number))
        : records.map((one) => ({ ...one, placeholder: this.isGen2NVR && !one.online }));
    return all.map((one) => Object.assign(new VideoChannel(one), { device_type: this.device_type }));
  }

  /** To be called when the settings were read or saved. */
  noteSettings(settings = settingsOf(this)): void {
    noteRead(this, settings);
    for (const channel of this.channels) noteRead(channel, channel.settings);
  }

  /** Whether the time zone or daylight saving was changed, and not put back. */
  isClockChanged(): boolean {
    const before = lastRead(this);
    return this.time_zone !== before?.time_zone || !this.daylight_saving !== !before?.daylight_saving;
  }

  /** Reads the device and the pictures of its cameras. */
  async get(video_device_id: Id, onProgress?: OnProgress): Promise<void> {
    const { video_device } = await withProgress(VideoDevicesV2API.get({ video_device_id }), onProgress);
    this.extendMe(video_device);
    this.noteSettings();
    for (const channel of this.channels) channel.watch();
  }

  /** Whether the device can be added, or why not. */
  getConnectionStatus(): { connected: boolean; message: string } {
    if (this.network_ready === true) return { connected: true, message: 'Device Online' };
    const age = (Date.now() - (this.checked_in_at === null ? 0 : Date.parse(this.checked_in_at ?? ''))) / MINUTE;
    const [, message] = OFFLINE.find(([minutes]) => age > minutes) ?? [0, 'Device Offline'];
    return { connected: false, message };
  }

  /** Asks the recorder for its cameras. True if they have changed. */
  async refreshChannels(onProgress?: OnProgress): Promise<boolean> {
    try {
      const { amendments } = await withProgress(
        VideoDevicesV2API.refresh_channels({ video_device_id: this.id }),
        onProgress,
      );
      return Boolean(amendments?.additions?.length || amendments?.removals?.length);
    } catch (failure) {
      if (!(failure instanceof HttpFailure) || failure.data) throw failure;
      throw new HttpFailure(failure.status, failure.statusText, 'Refreshing channels timed out.');
    }
  }

  addRemoteChannel(form: RemoteCameraForm, onProgress?: OnProgress): Promise<unknown> {
    const { name, ip_address, port, camera_type, number } = form;
    const isOurs = camera_type === 'velsor_hikvision';
    const body = {
      video_device_id: this.id,
      name,
      username: isOurs ? null : form.username,
      password: isOurs ? null : form.password,
      ip_address,
      port,
      ...(this.isGen2NVR && { number, protocol: camera_type === 'other' ? 'ONVIF' : 'HIKVISION' }),
    };
    return withProgress(VideoDevicesV2API.add_remote_channel(body), onProgress);
  }

  toJson(): VideoDeviceBody {
    return deviceBody(settingsOf(this));
  }

  /** Saves the settings. If the time zone is sent, the device sets its clock and can't be reached for a while. */
  save(sendTimeZone = true, onProgress?: OnProgress): Promise<unknown> {
    const at = { video_device_id: this.id };
    const shown = settingsOf(this);
    const edited = { ...shown };
    const before = lastRead(this);
    if (before) noteRead(edited, before);
    const saving = saveEdits<DeviceSettings & { tz_sync?: true }, DeviceSettings>(`video device ${this.id}`, edited, {
      async read() {
        const now = new VideoDevice((await VideoDevicesV2API.get(at)).video_device);
        // A camera that has just lost its connection is no empty position. Its settings are still sent.
        for (const channel of now.channels)
          channel.placeholder = !shown.channels.some((camera) => isSameCamera(camera, channel));
        return settingsOf(now);
      },
      finish: ({ channels, ...next }) => ({
        ...next,
        channels: channels.map((channel) => withOneRecording(channel, shown.channels)),
        ...(sendTimeZone && { tz_sync: true }),
      }),
      async write({ tz_sync = false, ...next }) {
        await VideoDevicesV2API.save({ ...deviceBody(next), tz_sync }, at);
      },
    });
    return withProgress(
      saving.then(() => this.noteSettings(shown)),
      onProgress,
    );
  }

  /** Makes the cloud read the device's settings. Returns the job. */
  refresh(): Promise<JobAnswer> {
    return VideoDevicesV2API.refresh({ video_device_id: this.id });
  }

  reactivate(onProgress?: OnProgress): Promise<unknown> {
    return withProgress(VideoDevicesV2API.reactivate({ video_device_id: this.id }), onProgress);
  }

  async testConnection(onProgress?: OnProgress): Promise<unknown> {
    this.testing = true;
    try {
      const answer = await withProgress(VideoDevicesV2API.test_connection({ video_device_id: this.id }), onProgress);
      this.test_status = 'Online';
      return answer;
    } catch (failure) {
      this.test_status = 'Offline';
      throw failure;
    } finally {
      this.testing = false;
    }
  }
}
