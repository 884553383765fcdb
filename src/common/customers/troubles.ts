/*
 * Defines the table of troubles that a system can have and, derived from it, the choices for
 * filtering lists of systems. Each filter except the first looks up its trouble by flag and takes
 * over the icon, and also the label unless other words are given. A new icon in the table
 * therefore shows in the filters too, while the order of the two lists is independent.
 */
import type { TroubleFlags } from '@/common/api/report-rows';
import {
  mdiAlert,
  mdiBatteryAlertVariantOutline,
  mdiBellRing,
  mdiFilterVariant,
  mdiPowerPlugOff,
  mdiShieldOffOutline,
  mdiSignalCellular1,
} from '@quasar/extras/mdi-v7';

export interface Trouble {
  readonly flag: keyof TroubleFlags;
  readonly label: string;
  readonly icon: string;
  readonly color: 'warning' | 'negative';
}

/** All troubles of systems, in the order in which they are shown. */
export const TROUBLES: readonly Trouble[] = [
  { flag: 'low_battery', label: 'Low Battery', icon: mdiBatteryAlertVariantOutline, color: 'warning' },
  { flag: 'alarm', label: 'Alarm', icon: mdiBellRing, color: 'negative' },
  { flag: 'cell_signal', label: 'Poor Cell', icon: mdiSignalCellular1, color: 'warning' },
  { flag: 'ac_trouble', label: 'AC Trouble', icon: mdiPowerPlugOff, color: 'warning' },
  { flag: 'trouble', label: 'Trouble', icon: mdiAlert, color: 'warning' },
  { flag: 'arm_inactivity', label: 'Arm Inactivity', icon: mdiShieldOffOutline, color: 'warning' },
];

export interface TroubleFilter {
  readonly mapDataProperty: keyof TroubleFlags | 'none';
  readonly displayValue: string;
  readonly icon: string;
}

const filter = (mapDataProperty: keyof TroubleFlags, words?: string): TroubleFilter => {
  // The `!` relies on `TROUBLES` having an entry for each flag used below. The type checker
  // doesn't prove this, and a flag without an entry would throw while the module loads.
  const { label, icon } = TROUBLES.find(({ flag }) => flag === mapDataProperty)!;
  return { mapDataProperty, displayValue: words ?? label, icon };
};

/** The filters for lists of systems. The first one shows all. */
export const TROUBLE_FILTERS: readonly TroubleFilter[] = [
  { mapDataProperty: 'none', displayValue: 'None', icon: mdiFilterVariant },
  filter('arm_inactivity'),
  filter('cell_signal', 'Poor Cell Signal'),
  filter('trouble'),
  filter('alarm'),
  filter('ac_trouble'),
  filter('low_battery'),
];
