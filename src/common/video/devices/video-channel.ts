import type { OnProgress } from '@/common/api/job-service';
import { withProgress } from '@/common/api/notices';
import { VideoChannelV2API, type VideoChannel as ChannelRecord, type VideoDevice } from '@/common/api/video';
import { followChoice } from '@/common/lib/follow-choice';
import { liveRecord } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { lastRead } from '@/common/lib/record-edits';
import { Camera } from '../cameras/camera';

const NO_CLIPS = { events_enabled: 'off' } as const;
const HOUR = 3_600_000;
const TRIES = 5;

/** The settings of a recorder's camera, and its position. */
export const SETTINGS = [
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

/**
 * Whether two records are the same camera. The id is not enough, as a second-generation recorder gives a new camera the
 * id of a deleted one at the same position.
 */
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

  /** A position without a camera, which is neither sent nor shown. */
  placeholder = false;
  /** The next save deletes the camera. */
  _destroy?: boolean;
  /** The type of the device to which the channel belongs. */
  device_type: VideoDevice['device_type'] | null = null;
  camera: Camera | null = null;
  stream_available = false;
  /** Whether the first picture is still expected. */
  isSought = false;

  constructor(record?: Partial<ChannelRecord> & { placeholder?: boolean }) {
    super();
    Object.assign(this, record);
  }

  get settings(): Settings {
    return Object.fromEntries(SETTINGS.map((name) => [name, this[name]])) as unknown as Settings;
  }

  /** A camera that records alarms can't have a schedule as well. It gets the schedule back if it has lost it only now. */
  updateClipSettings(): void {
    const stored = lastRead(this);
    const isStored = this.record_on_alarm === stored?.record_on_alarm;
    const isLost = this.record_on_alarm && this.events_enabled === 'scheduled';
    const wasLost = !this.record_on_alarm && stored?.events_enabled === 'scheduled';
    followChoice<VideoChannel>(this, {
      stored,
      isStored,
      sets: isLost ? NO_CLIPS : {},
      before: wasLost ? NO_CLIPS : {},
    });
  }

  /**
   * Shows the camera's picture. For the customer's privacy, this is only possible within an hour after the camera was
   * added.
   */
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

  /** Reads the addresses for watching the camera. Keeps the user's edits of the settings. */
  async getStreamingDetails(onProgress?: OnProgress): Promise<void> {
    if (this.placeholder) throw 'Placeholder channel';
    const video_channel_id = this.id;
    await withProgress(VideoChannelV2API.getStreamingDetails({ video_channel_id }), onProgress);
    if (this.stream_available) return;
    this.camera = new Camera(`/v2/video_channels/${video_channel_id}/streaming_details`);
    this.camera.device_type = this.device_type ?? undefined;
    this.stream_available = true;
  }
}
