import { hasTerminals, isSkyvane, isZNLPlus, isZNLTouch } from '@/common/config/panel-models';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { onScopeDispose, ref } from 'vue';
import { follow } from './follow';

/** Zones of the panel may have wires. */
export function hasWiredZones({ panel_model, panel_version }: Panel): boolean {
  const isPlus = isZNLPlus(panel_model) || isZNLTouch(panel_model);
  return hasTerminals(panel_model) || (isPlus && Number(panel_version) > 182);
}

const PERIMETER = { PERIMETER: '01' };
const BY_ARMING: Readonly<Record<string, Record<string, string>>> = {
  A: { ...PERIMETER, INTERIOR: '02' },
  H: { ...PERIMETER, INTERIOR: '02', BEDROOMS: '03' },
};

/** The areas that a zone may lie in, by name. A panel that has none of its own has those of its way of arming. */
export function areasOf({ area_informations: own, system_options, panel_model }: Panel): Record<string, string> {
  if (own?.length) {
    const names = own.map(({ name }) => String((name ?? '') as string).trim());
    const isClear = (name: string) => name && names.indexOf(name) === names.lastIndexOf(name);
    const labels = own.map(({ number }, place) =>
      isClear(names[place]) ? names[place] : `${names[place]} (${Number(number)})`.trim(),
    );
    return Object.fromEntries(own.map(({ number }, place) => [labels[place], String(number)]));
  }
  const { arm_mode } = system_options ?? {};
  if (arm_mode === undefined && !panel_model?.includes('ZQ')) return BY_ARMING.A;
  return BY_ARMING[String(arm_mode)] ?? { 'AREA 1': '01' };
}

/** It hangs on the keypad bus of another maker's panel, which programs it. */
export function isHosted({ system_options, panel_model }: Panel, { number }: Item): boolean {
  const bus = String(system_options?.kpad_input);
  return isSkyvane(panel_model) && ['E', 'D'].includes(bus) && Number(number) <= 200;
}

const hasNoSerial = (serial: unknown) => serial === '00000000' || serial === '-';

/** What follows from a zone's serial number and its wires, as long as it is open. */
export function useZone(panel: Panel, entry: () => LoadedPanel) {
  /** What the device with that serial number is. */
  const description = ref('');
  const wirelessNumbers = panel.getWirelessConceptNumbers('zone_informations');
  const couldBeWireless = ({ number }: Item) => wirelessNumbers.includes(Number(number));
  let stop = () => {};
  onScopeDispose(() => stop());

  function dropWires(zone: Item): void {
    const isWired = zone.wireless === 'N' || zone.wireless === '-';
    if (isWired && zone.number && !panel.isVplexZone(zone.number)) zone.serial_no = '';
  }

  /** The zones above those that could be wireless hang on a bus. Where it goes there, or comes back, it begins anew. */
  function followNumber(zone: Item): () => void {
    let before = couldBeWireless(zone);
    return () => {
      const isKnown = panel.placeholderToNumberRange('zone_informations').includes(Number(zone.number));
      if (!isKnown || couldBeWireless(zone) === before) return; // half a number is none
      before = !before;
      Object.assign(zone, { wireless: before ? 'Y' : 'N', serial_no: '' });
    };
  }

  function getSensorDefaults(zone: Item): void {
    // What the numbers on a V-Plex bus begin with says nothing of their devices.
    if (String((zone.serial_no ?? '') as string).length !== 8 || panel.isVplexZone(zone.number!)) return;
    const { description: what, tipe, contact_no, area } = panel.getZoneDefaults(zone);
    description.value = what;
    // The record of a panel that never connected does not tell how it arms.
    const armsByArea = entry().arming_system === 'AREA' || panel.system_options?.arm_mode === 'N';
    Object.assign(zone, { tipe, contact_no, ...(!armsByArea && { area_list: area }) });
  }

  return {
    description,
    couldBeWireless,
    /** Opening it makes it ready to be typed into; what the panel knows of it stays. */
    open(zone: Item): void {
      stop();
      description.value = '';
      if (hasNoSerial(zone.serial_no)) zone.serial_no = '';
      dropWires(zone);
      stop = follow(zone, {
        number: followNumber(zone),
        wireless: () => dropWires(zone),
        serial_no: () => getSensorDefaults(zone),
      });
    },
    close: () => stop(),
  };
}
