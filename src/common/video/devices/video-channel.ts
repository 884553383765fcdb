import type { OnProgress } from '@/common/api/job-service';
import { notifying } from '@/common/api/notices';
import { VideoChannelV2API, type VideoChannel as ChannelRecord, type VideoDevice } from '@/common/api/video';
import { liveRecord } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { Camera } from '../cameras/camera';

const HOUR = 3_600_000;
const TRIES = 5;

/** What people set in a camera of a recorder, and the place where it stands. */
const SETTINGS = [
  'number',
  'placeholder',
  'name',
  'events_enabled',
  'stream_quality',
  'ceiling_mount',
  'record_on_alarm',
  'include_in_verification',
  'moveable',
] as const;
type Settings = Pick<VideoChannel, (typeof SETTINGS)[number]>;

/** A second-generation recorder keeps the place of a deleted camera, and gives the next one there the same id. */
export const isSameCamera = (one: Partial<ChannelRecord>, other: Partial<ChannelRecord>): boolean =>
  sameId(one.id, other.id) && one.created_at === other.created_at;

/** One camera position of a device. */
export class VideoChannel extends liveRecord<ChannelRecord>() {
  override number = 1;
  override ceiling_mount = false;
  override events_enabled: ChannelRecord['events_enabled'] = 'off';
  override event_interval = 0;
  override record_on_alarm = false;
  override schedules: ChannelRecord['schedules'] = [];
  override motion_detection_regions: ChannelRecord['motion_detection_regions'] = [];

  /** Nothing is there yet: such a position is neither sent nor seen. */
  placeholder = false;
  /** Removed with the next save. */
  _destroy?: boolean;
  /** Of the device that it belongs to. */
  device_type: VideoDevice['device_type'] | null = null;
  camera: Camera | null = null;
  stream_available = false;
  /** A picture may come yet. */
  isSought = false;

  constructor(record?: Partial<ChannelRecord> & { placeholder?: boolean }) {
    super();
    Object.assign(this, record);
  }

  get settings(): Settings {
    return Object.fromEntries(SETTINGS.map((name) => [name, this[name]])) as unknown as Settings;
  }

  /** A camera that films alarms has no schedule beside that. */
  updateClipSettings(): void {
    if (this.record_on_alarm && this.events_enabled === 'scheduled') this.events_enabled = 'off';
  }

  /** For the customer's privacy a camera is only seen for an hour after it was added. It may take a moment to answer. */
  watch(): void {
    const age = Date.now() - Date.parse(this.created_at ?? '');
    if (this.placeholder || !(Math.abs(age) < HOUR)) return;
    let tries = 0;
    this.isSought = true;
    const timer = setInterval(() => {
      if (!this.stream_available) this.getStreamingDetails().catch(log.debug);
      if (!this.stream_available && ++tries < TRIES) return;
      clearInterval(timer);
      this.isSought = false;
    }, 1000);
  }

  /** What is set in the channel stays as the user has it: only the camera is new. */
  async getStreamingDetails(onProgress?: OnProgress): Promise<void> {
    if (this.placeholder) throw 'Placeholder channel';
    const video_channel_id = this.id;
    await notifying(VideoChannelV2API.getStreamingDetails({ video_channel_id }), onProgress);
    if (this.stream_available) return;
    this.camera = new Camera(`/v2/video_channels/${video_channel_id}/streaming_details`);
    this.camera.device_type = this.device_type ?? undefined;
    this.stream_available = true;
  }
}
