/*
 * Works out which types and connections a device may have, from its address and what the panel
 * supports. The choices map a label to the code that is stored, and an empty object means there is
 * nothing to choose. `correctType` builds on `typesFor` and changes the device in place, so
 * `waysFor` and `hasWays`, which read `tipe`, should be asked after it.
 */
import { isLargestZQ } from '@/common/config/panel-models';
import { type PanelRecord, PanelCapabilitiesService } from '@/common/programming/gates';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';

export const DOOR = '1';
export const KEYPAD = '3';
export const ZONE_EXPANDER = '4';
const V_PLEX = '6';

type Choices = Record<string, string>;
/**
 * Spreading the empty object adds no entry, so a choice whose condition fails is simply absent.
 */
const when = (holds: boolean, choices: Choices): Choices => (holds ? choices : {});

/** What a device of a large panel can be, by the address that it has. */
export function typesFor(panel: Panel, entry: PanelRecord, number: string | number): Choices {
  const isFull = isLargestZQ(entry.hardware_model);
  const onBus = panel.keypadOrGYBus(number) === 'GY Bus';
  // Comes before the bus check, so a V-Plex number gets these choices whichever bus it would
  // belong to.
  if (PanelCapabilitiesService.supportsVplex(entry) && panel.isVplexNumber(number))
    return { ...when(isFull, { Door: DOOR, 'Zone Expander': ZONE_EXPANDER }), 'V-Plex': V_PLEX };
  // On a smaller model this is empty, and `correctType` then leaves the device as it is.
  if (onBus) return when(isFull, { Door: DOOR, 'Zone Expander': ZONE_EXPANDER });
  return { Door: DOOR, Fire: '2', Keypad: KEYPAD, 'Zone Expander': ZONE_EXPANDER };
}

/** A keypad can't have such an address: what stands there is taken for what it must be. */
export function correctType(panel: Panel, entry: PanelRecord, device: Item): void {
  const types = Object.values(typesFor(panel, entry, device.number!));
  if (device.tipe !== KEYPAD || !types.length || types.includes(KEYPAD)) return;
  const isVplex = PanelCapabilitiesService.supportsVplex(entry) && panel.isVplexNumber(device.number!);
  // The order in `typesFor` matters here: for a V-Plex number the largest model lists '1', '4',
  // '6' and the device becomes a door, while others list only '6'. On the GY Bus the first would
  // be a door as well, so the zone expander is named outright.
  device.tipe = isVplex ? types[0] : ZONE_EXPANDER;
}

/** How a device of that type and address can be reached. */
export function waysFor(panel: Panel, entry: PanelRecord, { number, tipe }: Item): Choices {
  // Address 1 is offered neither Wireless nor Network, so a keypad there has only the Keypad Bus.
  const isFirst = Number(number) === 1;
  const { supportsNetworkKeypad, supportsVplex, supportsZoneExpander } = PanelCapabilitiesService;
  if (tipe === KEYPAD)
    return {
      'Keypad Bus': 'K',
      ...when(!isFirst, { Wireless: 'W' }),
      ...when(!isFirst && supportsNetworkKeypad(entry), { Network: 'N' }),
    };
  const bus = panel.keypadOrGYBus(number!);
  const isDoor = tipe === DOOR;
  const isVplex = supportsVplex(entry) && panel.isVplexNumber(number!);
  // Both bus labels store 'K', and their conditions exclude each other. A door at address 2 on the
  // Keypad Bus gets 'K', 'W' and 'N'; one on the GY Bus that is no V-Plex number gets 'K' under
  // the other label, and 'N'.
  const hasBus = (isVplex && !supportsZoneExpander(entry)) || (isDoor && bus === 'GY Bus');
  return {
    ...when(!isVplex && bus === 'Keypad Bus', { 'Keypad Bus': 'K' }),
    ...when(hasBus, { 'GY Bus': 'K' }),
    ...when(isDoor && bus === 'Keypad Bus' && !isFirst, { Wireless: 'W' }),
    ...when((isVplex || bus !== undefined) && !isFirst, { Network: 'N' }),
  };
}

/**
 * Whether the type has a connection to choose at all. A keypad always has, fire and V-Plex never,
 * and the other two depend on the panel.
 */
export function hasWays(entry: PanelRecord, { tipe }: Item): boolean {
  const { canShowWirelessDoorTypes, supportsZoneExpander } = PanelCapabilitiesService;
  if (tipe === DOOR) return canShowWirelessDoorTypes(entry);
  return tipe === KEYPAD || (tipe === ZONE_EXPANDER && supportsZoneExpander(entry));
}
