/*
 * Holds the choices that a custom report's settings offer, mostly as maps from the label a user
 * reads to the value that stands for it. Most are fixed, but the system types are put together on
 * each call, because they depend on the dealer and the features of the current user.
 */
import type { PanelModel } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { type ReportConfig, TROUBLE_TYPES, type TroubleKind } from '@/common/reports/custom-report-query';
import { UserService } from '@/common/session/user-service';

export const REPORT_TYPES = {
  'New Systems': 'new_systems',
  'Hearthview Services': 'hearthview_services',
  Troubles: 'troubles',
  Installs: 'installs',
} satisfies Record<string, ReportConfig['report_type']>;

/**
 * Marks a date that the user picks, so it is no number of days like the other values of
 * `DATE_RANGES`.
 */
export const SINCE_A_DATE = '0';
export const DATE_RANGES = {
  'Last Day': '1',
  'Last 7 Days': '7',
  'Last 14 Days': '14',
  'Last 28 Days': '28',
  'Choose Date': SINCE_A_DATE,
};
export const CONNECTIONS = {
  Any: '*',
  Snapwire: 'persistent',
  'Snapwire + Cell Backup': 'persistent_w_cell_backup',
  Cellular: 'cell',
};
export const INSTALL_TYPES = { Any: '', Residential: 'residential', Commercial: 'commercial' };
export const FORMATS = { PDF: 'Pdf', HTML: 'Html', XLS: 'Xlsx' } as const;

const SOLD_BY_ALL: readonly PanelModel[] = ['ZN20', 'ZN40', 'ZQ180', 'ZQ580', 'Twinvane', 'SkyvaneV', 'NetvaneV'];

export function systemTypes(): Record<string, string> {
  // A copy, because the pushes below would otherwise add to the shared list again on each call.
  const models = [...SOLD_BY_ALL];
  if (PROPS.FORERUN_DEALERS.includes(UserService.dealer_id!)) models.push('NetvaneQ');
  if (UserService.hasFeature('allow_micro_skyvane') || UserService.hasFeature('allow_pellmora'))
    models.push('MicroSkyvane');
  // Models serve as their own labels; only the first two entries differ. Without the extra models,
  // the map has 2 + 7 = 9 entries.
  return { Any: '*', ZNLplus: 'ZNLP', ...Object.fromEntries(models.map((model) => [model, model])) };
}

/** The system's low battery gets its full name, as the devices have low batteries, too. */
export const TROUBLES = Object.entries(TROUBLE_TYPES).map(([kind, { display_name }]) => ({
  kind: kind as TroubleKind,
  label: kind === 'system_low_battery' ? `System ${display_name}` : display_name,
}));
