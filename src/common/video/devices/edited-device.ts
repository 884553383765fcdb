import { editedFields } from '@/common/api/keep-edits';
import { type EditedRecord, together } from '@/common/forms/keep-record';
import { SETTINGS, type VideoChannel } from './video-channel';
import type { VideoDevice } from './video-device';

export const editedChannel = (channel: VideoChannel): EditedRecord => editedFields(channel, SETTINGS);

/** What the user can edit of a device and its cameras, for `keepRecord`. */
export const editedDevice = (device: VideoDevice): EditedRecord =>
  together({
    device: editedFields(device, ['name', 'time_zone', 'daylight_saving']),
    ...Object.fromEntries(device.channels.map((channel) => [`camera ${channel.number}`, editedChannel(channel)])),
  });
