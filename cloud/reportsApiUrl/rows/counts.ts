/*
 * Counts what belongs to one system, reading the world's tables directly and not the delayed copy
 * of copy.ts. Programmed items are counted by concept; video devices and notes are found by the id
 * of their system.
 */
import type { PeripheralCounts } from '@/common/api/report-rows';
import type { ConceptKey } from '@/common/config/panel-concepts';
import type { World } from '../../core/world';
import { notes } from '../../world/systems/notes';
import { programmed } from '../../world/panels/programming';
import { videoDevices } from '../../world/video/video';

/** How many items of each kind a system has. */
export function peripheralCounts(world: World, id: number): PeripheralCounts {
  // The id of the system serves as that of its panel, since the two are the same.
  const count = (concept: ConceptKey) => programmed(world, id, concept).length;
  return {
    DevicesCount: count('device_informations'),
    ZonesCount: count('zone_informations'),
    OutputsCount: count('output_informations'),
    UserCodesCount: count('user_codes'),
    ZWaveDevicesCount: count('zwave_setups'),
    VideoDevicesCount: world.of(videoDevices).filter(({ control_system_id }) => control_system_id === id).length,
    ProfilesCount: count('profiles'),
    NotesCount: world.of(notes).filter(({ ControlSystemId }) => ControlSystemId === id).length,
  };
}
