/*
 * Joins a panel's zone mappings with the channels of the system's cameras and recorders into one
 * entry per mapped channel.
 */
import type { Id } from '@/common/api/odata';
import { VideoDeviceService } from './video-device-service';
import { ZoneCameraMappingsService } from './zone-camera-mappings-service';

/** The cameras that are recorded on alarms of a panel's zones, with the numbers of these zones. */
export async function camerasOnZones(panelId: Id, systemId: Id): Promise<{ name: string; zones: number[] }[]> {
  const mappings = await ZoneCameraMappingsService.getMappings(panelId);
  // Without mappings, the device list is not requested.
  if (!mappings.length) return [];
  const { cameras, nvrs } = await VideoDeviceService.getVideoDevices(systemId);
  const channels = [...cameras, ...nvrs].flatMap((device) => device.channels);
  // Mappings of channel 7 to zone 1, 9 to 2 and 7 to 3 give zones [1, 3] for 7, then [2] for 9.
  return [...new Set(mappings.map(({ video_channel_id }) => video_channel_id))].map((channel) => ({
    name: channels.find(({ id }) => id === channel)?.name ?? 'a camera that is offline',
    zones: mappings.filter((one) => one.video_channel_id === channel).map((one) => Number(one.zone_record_number)),
  }));
}
