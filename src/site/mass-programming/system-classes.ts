import { isSkyvane, isZNFamily, isZQ580Family } from '@/common/config/panel-models';
import { IMAGE_KINDS } from '../templates/image-kinds';
import type { ImageKind } from '../templates/panel-form/image-editor';

/** A class of systems that can be changed together, and what can be changed in them. */
interface SystemClass extends ImageKind {
  readonly label: string;
  readonly fits: (model: string | null) => boolean;
}
export type ClassName = 'ZN' | 'ZQ' | 'SKYVANE';

export const SYSTEM_CLASSES: Readonly<Record<ClassName, SystemClass>> = {
  ZN: {
    label: 'ZN Series',
    fits: isZNFamily,
    model: 'ZN40',
    concepts: [
      'communication',
      'system_options',
      'remote_options',
      'system_reports',
      'bell_options',
      'output_options',
      'lockout_code',
    ],
    without: ['acct_num', 'crypt_key'],
  },
  ZQ: {
    ...IMAGE_KINDS.ZQ580!,
    label: 'ZQ Series',
    fits: isZQ580Family,
    without: ['acct_num', 'crypt_key'],
    withoutInFirstPath: ['path_type', 'dup_alarms', 'fail_freq'],
    // The panels already have paths, so a change may consist of a single field of a path.
    hasWholePaths: false,
  },
  SKYVANE: {
    ...IMAGE_KINDS.SKYVANE!,
    label: 'Skyvane',
    fits: isSkyvane,
    without: ['acct_num', 'crypt_key', 'arm_mode'],
  },
};
const all = Object.entries(SYSTEM_CLASSES) as [ClassName, SystemClass][];

/** Undefined for systems that mass programming does not support. */
export const classOf = (model: string | null): ClassName | undefined => all.find(([, { fits }]) => fits(model))?.[0];
