/*
 * Decides from a panel's model, family and firmware which text explains that it has no statistics,
 * and names its input voltage by model. The family is checked first, so firmware matters only for
 * models that can have statistics at all.
 */
import type { PanelEntry } from '@/common/api/systems';
import { byName, isZQ580Family, runsOnDirectCurrent } from '@/common/config/panel-models';

const WHAT_IT_SHOWS =
  'Data shown includes cellular communicator information, connection statistics, and system voltage.';
const OTHER_MODEL = `System Analytics displays historical system data for ZQ 580/380/180 and ZN Family systems. ${WHAT_IT_SHOWS}`;
const OLD_FIRMWARE = `A firmware update is required for System Analytics to show historical panel data. ${WHAT_IT_SHOWS} Required Firmware: ZQ Family version 109, ZN Family version 122`;

const isNamedZQ = byName(isZQ580Family, 'i');
type Hardware = Pick<PanelEntry, 'hardware_model' | 'hardware_family' | 'software_version'>;

/** The reason why a panel has no statistics. Empty if it has, or if its version is unknown. */
export function whyNoStatistics({ hardware_model, hardware_family, software_version }: Hardware): string {
  const isZQ = isNamedZQ(hardware_model);
  const isZN = /ZN/i.test(hardware_family ?? '');
  if (!isZQ && !isZN) return OTHER_MODEL;
  // `Number(null)` would be 0 and count as old firmware. NaN makes both comparisons false, so an
  // unknown version gives the empty text, as does one that isn't a number.
  const version = Number(software_version ?? NaN);
  return (isZQ && version < 109) || (isZN && version < 122) ? OLD_FIRMWARE : '';
}

/** The name of a model's input voltage. */
export const voltageType = (hardware_model: string | null | undefined): 'AC Voltage' | 'DC Voltage' =>
  runsOnDirectCurrent(hardware_model) ? 'DC Voltage' : 'AC Voltage';
