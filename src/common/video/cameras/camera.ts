import { isRefusal, send, wire } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import { notifying } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import type { Open } from '@/common/api/resource';
import type { ProxyAnswer, StreamingDetails, VideoClip } from '@/common/api/video';
import { PROPS } from '@/common/config/props';
import { liveRecord } from '@/common/lib/live-record';
import { textToBase64 } from '@/common/lib/base64';
import { log } from '@/common/lib/log';
import noPicture from './no-picture.svg';
import { boundsOf, sentPan, sentTilt, shownPosition } from './position';

type Fields = StreamingDetails & {
  /** The snapshot to show. */
  jpeg_url: string;
  /** When it was asked for. */
  jpeg_retry: number;
  showing_jpeg: boolean;
  /** Of the last recorded stream. */
  stream_start_time: Date;

  // What the page of the central station notes here.
  in_alarm: boolean;
  /** Hours that a recorder's clock is ahead of UTC. */
  time_zone_offset: number;
  /** When the user asked for the stream. */
  stream_user_start_time: Date;
};

/** What a camera tells of itself. */
interface PeripheralStatus {
  /** Pan and tilt, as the camera counts them. */
  pt_position?: string;
  wl_leds?: 'on' | 'off' | 'error';
}

/** The place in the camera's memory that holds its home. */
const HOME = 4;
/** Degrees. */
const STEP = 30;
/** Milliseconds: until a slider rests, and until a camera has settled. */
const [RESTS, SETTLED] = [500, 5000];

const ADDRESSES = ['mjpeg_url', 'rtsp_url', 'peripheral_status_url', 'movement_url', 'light_url'] as const;

/** Cameras are asked over a safe line. An address without a host is on the main service's. */
function complete(address: string): string {
  const safe = address.replace(/^http:\/\//i, 'https://');
  return safe.startsWith('/') ? new URL(safe, PROPS.apiUrl).href : safe;
}

/** "20240131T142501Z", by the clock of this device. */
function stamp(time: Date): string {
  const parts = [time.getMonth() + 1, time.getDate(), time.getHours(), time.getMinutes(), time.getSeconds()];
  const [month, day, ...clock] = parts.map((part) => String(part).padStart(2, '0'));
  return `${time.getFullYear()}${month}${day}T${clock.join('')}Z`;
}

const whole = (angle: number | string) => parseInt(String(angle), 10);

/** Sends the camera where the user wants it. If it can't, what is shown follows the camera. */
function turn(camera: Camera, axis: 'T' | 'P'): void {
  const degrees =
    axis === 'T' ? sentTilt(camera, Number(camera.tilt_angle)) : sentPan(camera, Number(camera.pan_angle));
  camera.postToLumaro(camera.movement_url!, { mv: `${axis},${degrees}` }).catch(() => look(camera));
}

const look = (camera: Camera) => void camera.getPeripheralStatus().catch(log.debug);
const lookLater = (camera: Camera) => void setTimeout(() => look(camera), SETTLED);

const closeStream = (url: string) => void send({ method: 'DELETE', url }).catch(log.debug);

/** One camera as it is looked at: its picture, its position, its clips and its stream. */
export class Camera extends liveRecord<Fields>() {
  /** False while the cloud refuses its details. */
  available = true;
  /** Snapshots a second. */
  fps: number | string = 0;
  error_url = noPicture;
  /** How often its details were read anew since the last picture. */
  retry_count = 0;
  isPT = false;
  has_light = false;
  light_status = false;
  /** As the user sees it; a slider may leave text here. */
  pan_angle: number | string = 0;
  tilt_angle: number | string = 0;
  /** Where its home is kept, once that is known. */
  start_angles: number | undefined;
  peripheral_status: PeripheralStatus = {};
  /** The stream that is open, and whether it is a recorded one. */
  hls_url = '';
  stream_playback = false;
  /** Counts the streams that were asked for: only the newest may open. */
  streams = 0;
  setPanAngle: ReturnType<typeof setTimeout> | undefined;
  setTiltAngle: ReturnType<typeof setTimeout> | undefined;

  camera_video_verification_path: string;
  clips_video_verification_path: string | undefined;
  trigger_video_verification_path: string | undefined;

  /** The paths stand below the main service's address. It begins to read itself. */
  constructor(url: string, clip_url?: string, record_url?: string, id?: Id) {
    super();
    this.camera_video_verification_path = url;
    this.clips_video_verification_path = clip_url;
    this.trigger_video_verification_path = record_url;
    if (id !== undefined) this.id = Number(id);
    this.get().catch((failure) => log.debug('A camera could not be read', failure));
  }

  // Where it is seen

  async get(onProgress?: OnProgress): Promise<StreamingDetails> {
    try {
      const url = `${PROPS.apiUrl}${this.camera_video_verification_path}`;
      const { video_channel } = await notifying(send<{ video_channel: StreamingDetails }>({ url }), onProgress);
      Object.assign(this, video_channel);
      this.available = true;
      this.refreshUrlData();
      await this.getPeripheralStatus().catch(() => lookLater(this));
      return video_channel;
    } catch (failure) {
      if (isRefusal(failure)) {
        this.available = false;
        this.jpeg_url = this.error_url;
      }
      throw failure;
    }
  }

  refreshUrlData(): void {
    for (const name of ADDRESSES) if (this[name]) this[name] = complete(this[name]);
    this.jpeg_url = this.available ? complete(this.snapshot_url ?? '') : this.error_url;
    this.jpeg_retry = Date.now();
    this.isPT = Boolean(this.pan_range?.length && this.tilt_range?.length);
    this.showing_jpeg = !this.available;
  }

  /** Each snapshot has an address of its own, or the browser would show the last one again. */
  refreshJpegUrl(): void {
    if (!this.jpeg_url) return;
    const query = this.jpeg_url.lastIndexOf('?');
    this.jpeg_url = `${query >= 2 ? this.jpeg_url.slice(0, query) : this.jpeg_url}?${Date.now()}`;
  }

  // Where it looks

  minPan(): number {
    return boundsOf(this).minPan;
  }
  maxPan(): number {
    return boundsOf(this).maxPan;
  }
  minTilt(): number {
    return boundsOf(this).minTilt;
  }
  maxTilt(): number {
    return boundsOf(this).maxTilt;
  }

  async getPeripheralStatus(onProgress?: OnProgress): Promise<PeripheralStatus> {
    const status = await notifying(send<PeripheralStatus>({ url: this.peripheral_status_url! }), onProgress);
    Object.assign(this.peripheral_status, status);
    const position = shownPosition(this, this.peripheral_status.pt_position);
    if (position) {
      this.pan_angle = position.pan;
      this.tilt_angle = position.tilt;
      if (!this.start_angles) {
        this.start_angles = HOME;
        this.postToLumaro(this.movement_url!, { preset: `set,${HOME}` }).catch(log.debug);
      }
    }
    const { wl_leds } = this.peripheral_status;
    if (wl_leds) {
      this.has_light = wl_leds !== 'error';
      this.light_status = wl_leds === 'on';
    }
    return status;
  }

  /** Tells the camera to do something. */
  postToLumaro(url: string, query: Open): Promise<unknown> {
    return send({ method: 'POST', url, query, headers: { Accept: 'application/json' } });
  }

  tiltUp(): void {
    this.tilt_angle = Math.min(whole(this.tilt_angle) + STEP, this.maxTilt());
    turn(this, 'T');
  }
  tiltDown(): void {
    this.tilt_angle = Math.max(whole(this.tilt_angle) - STEP, this.minTilt());
    turn(this, 'T');
  }
  panRight(): void {
    this.pan_angle = Math.min(whole(this.pan_angle) + STEP, this.maxPan());
    turn(this, 'P');
  }
  panLeft(): void {
    this.pan_angle = Math.max(whole(this.pan_angle) - STEP, this.minPan());
    turn(this, 'P');
  }
  /** A slider has set the angle, and may still be moving. */
  tiltToAngle(): void {
    clearTimeout(this.setTiltAngle);
    this.setTiltAngle = setTimeout(() => turn(this, 'T'), RESTS);
  }
  panToAngle(): void {
    clearTimeout(this.setPanAngle);
    this.setPanAngle = setTimeout(() => turn(this, 'P'), RESTS);
  }
  moveToStart(): void {
    if (!this.start_angles) return;
    const settle = () => {
      look(this);
      lookLater(this);
    };
    this.postToLumaro(this.movement_url!, { preset: `move,${this.start_angles}` }).then(settle, settle);
  }

  toggleLight(): void {
    this.postToLumaro(this.light_url!, { action: this.light_status ? 0 : 1 }).then(
      () => (this.light_status = !this.light_status),
      () => look(this),
    );
  }

  // What it recorded

  /** Recorders keep no clips in the cloud. */
  async getVVClips(onProgress?: OnProgress): Promise<{ clip: VideoClip }[]> {
    if (this.device_type !== 'camera' && this.device_type !== 'dvr') return [];
    return notifying(send({ url: `${PROPS.apiUrl}${this.clips_video_verification_path}` }), onProgress);
  }

  triggerRecord(): Promise<unknown> {
    return send({ method: 'POST', url: `${PROPS.apiUrl}${this.trigger_video_verification_path}`, body: {} });
  }

  // The stream of a recorder

  /** The address of what the recorder sees, or of what it filmed from `start` on, by its own clock. */
  getNVRCameraStream(start?: Date): Promise<string> {
    this.deleteExistingStream();
    this.stream_playback = Boolean(start);
    let source = this.rtsp_url ?? '';
    if (start) {
      this.stream_start_time = start;
      source = `${this.playback_url?.replace(/\/$/, '')}?starttime=${stamp(start)}`;
    }
    const wanted = textToBase64(source).replace('/', '_').replace('+', '-');
    return this.getHlsUrlFromProxy(
      `${this.proxy_url}${wanted}?playbackid=${encodeURIComponent(wire.auth_token ?? '')}`,
    );
  }

  async getHlsUrlFromProxy(address: string): Promise<string> {
    const { streams } = this;
    const login = textToBase64(`${this.admin_username}:${this.admin_password}`);
    const { GetProxyResult } = await send<ProxyAnswer>({
      url: complete(address),
      headers: { Authorization: `Basic ${login}` },
    });
    const { url, status_detail, response_message } = GetProxyResult;
    if (url === null) throw [status_detail, response_message].filter(Boolean).join(' : ');
    const opened = `${PROPS.hlsUrl}/stream?url=${encodeURIComponent(url)}`;
    if (streams !== this.streams) {
      closeStream(opened);
      throw 'STALE_STATE_CALL';
    }
    this.hls_url = opened;
    return opened;
  }

  /** Also one that is still on its way. */
  deleteExistingStream(): void {
    this.streams++;
    if (!this.hls_url) return;
    closeStream(this.hls_url);
    this.hls_url = '';
    this.stream_playback = false;
  }
}
