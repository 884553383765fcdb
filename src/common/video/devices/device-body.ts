import type { UntypedRecord } from '@/common/api/resource';
import type { MotionRegion, VideoDeviceBody } from '@/common/api/video';
import { VIDEO_DEVICE_MODELS, VIDEO_MOTION_DETECTION as START } from '@/common/config/media';
import { copy } from '@/common/lib/model';
import type { VideoChannel } from './video-channel';
import type { VideoDevice } from './video-device';

/** Fields for showing a camera, and fields of the screen. They are no settings and never sent. */
const LOCAL = [
  'tryStreaming',
  'pan_range',
  'tilt_range',
  'old_camera_id',
  'stream_uuid',
  'stream_expiration',
  'snapshot_url',
  'light_url',
  'movement_url',
  'peripheral_status_url',
  'mjpeg_url',
  'rtsp_url',
  'playback_url',
  'network_status',
  'schedules_pristine',
  'camera',
  'device_type',
  'available',
  'showing_jpeg',
  'fps',
  'admin_username',
  'admin_password',
  'proxy_url',
  'nvr_low_resolution_url',
  'placeholder',
  'stream_available',
  'isSought',
  'schedules',
  'motion_detection_regions',
];
/** Fields with a save of their own, like the password in a dialog. */
const OF_SCREENS = [
  'channels',
  'local_password_confirm',
  'temp_local_username',
  'temp_local_password',
  'temp_local_password_confirm',
];

const without = (record: object, names: readonly string[]): UntypedRecord =>
  copy(Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name))));

/** A motion region that covers the whole picture. */
function motionRegion(model: string | undefined, isCamera: boolean): Omit<MotionRegion, 'id'> {
  const isOf2020 = Object.values<string | undefined>(VIDEO_DEVICE_MODELS).includes(model);
  return {
    day_sensitivity_level: isCamera ? START.camera_day_sensitivity_level : START.nvr_day_sensitivity_level,
    night_sensitivity_level: isCamera ? START.camera_night_sensitivity_level : START.nvr_night_sensitivity_level,
    day_object_size: isOf2020 ? START.day_object_size_hikvision_2020 : START.day_object_size,
    night_object_size: isOf2020 ? START.night_object_size_hikvision_2020 : START.night_object_size,
    coordinates: [
      { x: 0, y: 0 },
      { x: 0, y: 1000 },
      { x: 1000, y: 1000 },
      { x: 1000, y: 0 },
    ],
  };
}

function toAttributes(device: VideoDevice, channel: VideoChannel): UntypedRecord {
  const { schedules, motion_detection_regions: regions } = channel;
  const isCamera = device.device_type === 'camera';
  return {
    ...without(channel, LOCAL),
    // The only channel of a camera has the camera's name.
    ...(isCamera && { name: device.name }),
    ...(schedules.length > 0 && { schedules_attributes: copy(schedules) }),
    motion_detection_regions_attributes: (regions.length ? regions : [motionRegion(device.model, isCamera)]).map(
      ({ coordinates, ...region }) => ({ ...region, coordinates_attributes: copy(coordinates) }),
    ),
  };
}

/** All settings of a device and of its existing cameras. */
export function settingsOf(device: VideoDevice) {
  const { local_username, local_password, ...settings } = without(device, OF_SCREENS);
  return {
    ...settings,
    // In a list, so that the login is merged as a whole: a changed name belongs to the password that was shown with it.
    login: [{ local_username, local_password }],
    channels: device.channels.filter(({ placeholder }) => !placeholder).map((one) => toAttributes(device, one)),
  };
}

export type DeviceSettings = ReturnType<typeof settingsOf>;

/** The body of a save. */
export function deviceBody({ login, channels, ...settings }: DeviceSettings): VideoDeviceBody {
  return {
    video_device: {
      ...settings,
      ...login[0],
      ...(channels.length > 0 && { channels_attributes: channels }),
    },
  };
}
