import type { TemplateModel } from '@/common/api/templates';
import type { ImageKind } from './panel-form/image-editor';

/** The templates that contain a part of a panel's programming. All others are lists of fields. */
export const IMAGE_KINDS: Partial<Record<TemplateModel, ImageKind>> = {
  ZQ580: {
    model: 'ZQ580',
    concepts: [
      'communication_paths',
      'system_options',
      'remote_options',
      'system_reports',
      'bell_options',
      'output_options',
      'status_list',
      'lockout_code',
    ],
    without: ['acct_num'],
    withoutInFirstPath: ['dup_alarms', 'fail_freq'],
    hasWholePaths: true,
  },
  SKYVANE: {
    model: 'Twinvane',
    concepts: ['communication', 'remote_options', 'system_reports', 'system_options', 'output_options', 'lockout_code'],
    without: ['acct_num', 'arm_mode'],
  },
};

export const SYSTEM_TYPES: Readonly<Record<TemplateModel, string>> = {
  ZNLP: 'ZNLplus/ZNLtouch',
  ZN20: 'ZN20',
  ZN40: 'ZN40',
  ZQ580: 'ZQ180/ZQ580 Series',
  SKYVANE: 'Twinvane/SkyvaneV/NetvaneV',
};
