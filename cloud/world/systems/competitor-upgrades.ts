import type { CompetitorUpgrade } from '@/common/api/systems';
import { files } from '../../core/files';
import type { World } from '../../core/world';
import { picture } from './photos';

export const upgradePhoto = (system: number): string => `/Uploads/CompetitorUpgrades/${system}/upgrade-image.jpg`;

interface KnownUpgrade extends CompetitorUpgrade {
  /** The list was made before the system had a name. */
  readonly isUnnamed?: boolean;
}

/** The systems that replaced one of another maker. Old lists contain some of them twice. */
export function competitorUpgrades(world: World): KnownUpgrade[] {
  world.of(files).put(upgradePhoto(5019), picture('old-communicator'));
  return [
    { ControlSystemId: 5019, CompetitorName: 'other', CompetitorCellId: '5035550199' },
    { ControlSystemId: 5008, CompetitorName: 'old <b>guard</b> {{1+1}}', CompetitorCellId: '5035550108' },
    { ControlSystemId: 5015, CompetitorName: 'honeywell', CompetitorCellId: '5035550115' },
    { ControlSystemId: 5015, CompetitorName: '', CompetitorCellId: '5035550116' },
    { ControlSystemId: 7501, CompetitorName: 'dsc', CompetitorCellId: '5035550175', isUnnamed: true },
  ];
}
