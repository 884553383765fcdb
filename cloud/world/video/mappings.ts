/*
 * Keeps, for each panel, the pairs of zone and camera that belong together, and drops the pairs of
 * cameras that go away. The starting pairs are made by zoneMappings, and forgetCameras replaces a
 * panel's list in the world's copy.
 */
import type { ZoneMapping } from '@/common/api/video';
import type { World } from '../../core/world';

const hallCamera = (place: number) => 22014 + (place % 16);

/** Which cameras show a zone, by panel. */
export const zoneMappings = () =>
  new Map<number, ZoneMapping[]>([
    [
      5022,
      [
        { video_channel_id: 22001, zone_record_number: 1 },
        { video_channel_id: 22004, zone_record_number: 2 },
      ],
    ],
    [
      5002,
      Array.from({ length: 40 }, (_, place) => place + 1).flatMap((zone_record_number) => {
        // Zone 12 gets places 11 and 18, so cameras 22025 and 22016. The places are 7 apart, so
        // the two cameras always differ. Odd zones keep just the first.
        const cameras = [hallCamera(zone_record_number - 1), hallCamera(zone_record_number + 6)];
        return cameras
          .slice(0, zone_record_number % 2 ? 1 : 2)
          .map((video_channel_id) => ({ video_channel_id, zone_record_number }));
      }),
    ],
  ]);

export const isSameMapping = (a: ZoneMapping, b: ZoneMapping): boolean =>
  a.video_channel_id === b.video_channel_id && a.zone_record_number === b.zone_record_number;

/** Removes deleted cameras from all zones. */
export function forgetCameras(world: World, panel: number, ids: readonly number[]): void {
  const mappings = world.of(zoneMappings);
  const left = (mappings.get(panel) ?? []).filter(({ video_channel_id }) => !ids.includes(video_channel_id));
  mappings.set(panel, left);
}
