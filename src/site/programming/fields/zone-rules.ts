import { hasZonesOnly, hasZWaveZones } from '@/common/config/panel-models';
import { zpad } from '@/common/filters/numbers';
import { between } from '@/common/lib/numbers';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';

// The messages of a zone to the central station: disarmed open, disarmed short, armed open and armed short.

const MESSAGES = ['do_act_msg', 'ds_act_msg', 'ao_act_msg', 'as_act_msg'] as const;
const ALARMS: Readonly<Record<string, string>> = {
  '--': '--AA',
  NT: '--AA',
  DY: 'TTAA',
  EX: '--AA',
  FI: '--TA',
  PN: '--TA',
  EM: '--TA',
  SV: '--TA',
  FV: '--TA',
  A1: 'TATA',
  A2: 'TATA',
  CO: '--TA',
  IN: 'NNAA',
};
const SILENT = ['DY', 'FV', 'A1', 'A2'];

/** The fields that follow from a zone's type. */
export const TYPE_DEFAULTS = [...MESSAGES, 'chime_snd'];

/** Changes nothing for types that are not listed. */
export function setZoneTypeDefaults(_panel: Panel, zone: Item): void {
  const tipe = String(zone.tipe);
  if (!Object.hasOwn(ALARMS, tipe)) return;
  for (const [place, field] of MESSAGES.entries()) zone[field] = ALARMS[tipe][place];
  if (SILENT.includes(tipe)) zone.chime_snd = '0';
}

/** The panel itself adds Z-Wave sensors, under these numbers. */
const isZwaveZone = ({ number, isNew }: Item) => between(Number(number), 5, 19) && !isNew;
/** Whether a zone is left out of the list of usual zones. */
export const omitNETVANEQZwaveZones = (panel: Panel, zone: Item): boolean =>
  hasZWaveZones(panel.panel_model) && isZwaveZone(zone);
/** Whether a zone is left out of the list of Z-Wave zones. */
export const omitNETVANEQNormalZones = (_panel: Panel, zone: Item): boolean => !isZwaveZone(zone);

/** What an output of a communicator can be set to. */
export const outputValues = (panel: Panel): string[] => [
  '000',
  ...(hasZonesOnly(panel.panel_model) ? [] : ['001', '002']),
  ...Array.from({ length: 20 }, (_, place) => `F${zpad(place + 1, 2)}`),
];
