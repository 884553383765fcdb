import { isRefusal, send, transport } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import { withProgress } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import type { UntypedRecord } from '@/common/api/resource';
import type { ProxyAnswer, StreamingDetails, VideoClip } from '@/common/api/video';
import { PROPS } from '@/common/config/props';
import { liveRecord } from '@/common/lib/live-record';
import { textToBase64 } from '@/common/lib/base64';
import { log } from '@/common/lib/log';
import noPicture from './no-picture.svg';
import { boundsOf, sentPan, sentTilt, shownPosition } from './position';

type Fields = StreamingDetails & {
  /** The address of the current snapshot. */
  jpeg_url: string;
  /** The time when it was requested. */
  jpeg_retry: number;
  showing_jpeg: boolean;
  /** The start of the last recorded stream. */
  stream_start_time: Date;

  // Set by the page for central stations.
  in_alarm: boolean;
  /** The difference between a recorder's clock and UTC, in hours. */
  time_zone_offset: number;
  /** The time when the user has opened the stream. */
  stream_user_start_time: Date;
};

/** The status that a camera reports. */
interface PeripheralStatus {
  /** Pan and tilt, as the camera counts them. */
  pt_position?: string;
  wl_leds?: 'on' | 'off' | 'error';
}

/** The number of the home position in the camera's memory. */
const HOME = 4;
/** Degrees. */
const STEP = 30;
/** In milliseconds: the pause after which a slider counts as released, and the time that a camera needs to move. */
const [RESTS, SETTLED] = [500, 5000];

const ADDRESSES = ['mjpeg_url', 'rtsp_url', 'peripheral_status_url', 'movement_url', 'light_url'] as const;

/** Completes an address. Cameras are always called by https, and an address without a host is on the main service. */
function complete(address: string): string {
  const safe = address.replace(/^http:\/\//i, 'https://');
  return safe.startsWith('/') ? new URL(safe, PROPS.apiUrl).href : safe;
}

/** Writes a time as "20240131T142501Z", in local time. */
function stamp(time: Date): string {
  const parts = [time.getMonth() + 1, time.getDate(), time.getHours(), time.getMinutes(), time.getSeconds()];
  const [month, day, ...clock] = parts.map((part) => String(part).padStart(2, '0'));
  return `${time.getFullYear()}${month}${day}T${clock.join('')}Z`;
}

const whole = (angle: number | string) => parseInt(String(angle), 10);

/** Turns the camera to the chosen angle. If that fails, the camera's real angle is shown again. */
function turn(camera: Camera, axis: 'T' | 'P'): void {
  const degrees =
    axis === 'T' ? sentTilt(camera, Number(camera.tilt_angle)) : sentPan(camera, Number(camera.pan_angle));
  camera.postToLumaro(camera.movement_url!, { mv: `${axis},${degrees}` }).catch(() => look(camera));
}

const look = (camera: Camera) => void camera.getPeripheralStatus().catch(log.debug);
const lookLater = (camera: Camera) => void setTimeout(() => look(camera), SETTLED);

const closeStream = (url: string) => void send({ method: 'DELETE', url }).catch(log.debug);

/** A camera on the screen: its snapshots, position, clips and stream. */
export class Camera extends liveRecord<Fields>() {
  /** False while the cloud refuses its details. */
  available = true;
  /** Snapshots a second. */
  fps: number | string = 0;
  error_url = noPicture;
  /** The number of times that its details were read again since the last picture. */
  retry_count = 0;
  isPT = false;
  has_light = false;
  light_status = false;
  /** The angle for the user. Sliders may set it as text. */
  pan_angle: number | string = 0;
  tilt_angle: number | string = 0;
  /** The number of the stored home position, once it is known. */
  start_angles: number | undefined;
  peripheral_status: PeripheralStatus = {};
  /** The open stream, and whether it is a recording. */
  hls_url = '';
  stream_playback = false;
  /** Counts the requested streams, as only the latest one may open. */
  streams = 0;
  setPanAngle: ReturnType<typeof setTimeout> | undefined;
  setTiltAngle: ReturnType<typeof setTimeout> | undefined;

  camera_video_verification_path: string;
  clips_video_verification_path: string | undefined;
  trigger_video_verification_path: string | undefined;

  /** The paths are relative to the main service. The constructor starts reading the camera's details. */
  constructor(url: string, clip_url?: string, record_url?: string, id?: Id) {
    super();
    this.camera_video_verification_path = url;
    this.clips_video_verification_path = clip_url;
    this.trigger_video_verification_path = record_url;
    if (id !== undefined) this.id = Number(id);
    this.get().catch((failure) => log.debug('A camera could not be read', failure));
  }

  // Snapshots

  async get(onProgress?: OnProgress): Promise<StreamingDetails> {
    try {
      const url = `${PROPS.apiUrl}${this.camera_video_verification_path}`;
      const { video_channel } = await withProgress(send<{ video_channel: StreamingDetails }>({ url }), onProgress);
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

  /** Changes the address for each snapshot, or the browser would show the previous one again. */
  refreshJpegUrl(): void {
    if (!this.jpeg_url) return;
    const query = this.jpeg_url.lastIndexOf('?');
    this.jpeg_url = `${query >= 2 ? this.jpeg_url.slice(0, query) : this.jpeg_url}?${Date.now()}`;
  }

  // Position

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
    const status = await withProgress(send<PeripheralStatus>({ url: this.peripheral_status_url! }), onProgress);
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

  /** Sends a command to the camera. */
  postToLumaro(url: string, query: UntypedRecord): Promise<unknown> {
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
  /** To be called when a slider changes the angle. Waits until the slider rests. */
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

  // Clips

  /** Recorders have no clips in the cloud. */
  async getVVClips(onProgress?: OnProgress): Promise<{ clip: VideoClip }[]> {
    if (this.device_type !== 'camera' && this.device_type !== 'dvr') return [];
    return withProgress(send({ url: `${PROPS.apiUrl}${this.clips_video_verification_path}` }), onProgress);
  }

  triggerRecord(): Promise<unknown> {
    return send({ method: 'POST', url: `${PROPS.apiUrl}${this.trigger_video_verification_path}`, body: {} });
  }

  // The stream of a recorder

  /** The address of the recorder's live stream, or of its recording from `start` on, in the recorder's own time. */
  getNVRCameraStream(start?: Date): Promise<string> {
    this.deleteExistingStream();
    this.stream_playback = Boolean(start);
    let source = this.rtsp_url ?? '';
    if (start) {
      this.stream_start_time = start;
      source = `${this.playback_url?.replace(/\/$/, '')}?starttime=${stamp(start)}`;
    }
    // The proxy expects that only the first "/" and the first "+" are replaced.
    const wanted = textToBase64(source).replace('/', '_').replace('+', '-');
    return this.getHlsUrlFromProxy(
      `${this.proxy_url}${wanted}?playbackid=${encodeURIComponent(transport.auth_token ?? '')}`,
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

  /** Also cancels a stream that is still being opened. */
  deleteExistingStream(): void {
    this.streams++;
    if (!this.hls_url) return;
    closeStream(this.hls_url);
    this.hls_url = '';
    this.stream_playback = false;
  }
}
