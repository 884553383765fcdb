import type { CompetitorUpgrade } from '@/common/api/systems';
import { drawing, files } from '../../core/files';
import type { World } from '../../core/world';

export const upgradePhoto = (system: number): string => `/Uploads/CompetitorUpgrades/${system}/upgrade-image.jpg`;

/** The systems that took the place of another maker's. */
export function competitorUpgrades(world: World): Map<number, CompetitorUpgrade> {
  world.of(files).put(upgradePhoto(5019), drawing('5035550199', 30));
  return new Map([[5019, { ControlSystemId: 5019, CompetitorName: 'other', CompetitorCellId: '5035550199' }]]);
}
