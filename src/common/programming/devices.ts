import type { ConceptKey } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { findItem } from './compare';
import { itemsOf } from './concepts';
import { PanelCapabilitiesService } from './capabilities';
import { panelServices, isOnline, panelEntryOf } from './panel-services';
import { V_PLEX_BUS } from './numbering';
import type { Panel } from './panel';
import { refreshConcept } from './read';
import type { Item } from './types';

const SITE_CODE = /^sitecode_\d$/;

const DOOR_MODULE = [
  'zn2_bypass',
  'zn2_relck',
  'zn2_bp_t',
  'zn3_rex',
  'zn3_rex_t',
  'onbrd_spkr',
  'card_opts',
  'wieg_len',
  'sitecode_p',
  'sitecode_l',
  'usercode_p',
  'usercode_l',
  'sitecode_r',
  'sitecode_1',
  'sitecode_2',
  'sitecode_3',
  'sitecode_4',
  'sitecode_5',
  'sitecode_6',
  'sitecode_7',
  'sitecode_8',
  'usercode_d',
  'nocomwpanl',
] as const;

/** A V-Plex bus sends dashes for these fields. They stand for these values. */
const DASHES: Readonly<Record<string, string>> = {
  auto_force: 'N',
  comm_type: 'K',
  door_force: 'N',
  door_rts: 'N',
  fire_exit: 'N',
  output_grp: 'N',
  override: 'N',
  prg_648: 'N',
  public_dr: 'N',
  serial_num: '',
  private_door: 'N',
};

/**
 * The cloud's copy of the devices is incomplete. Reads them once from the panel in the background, only if that
 * disturbs nobody, and keeps the user's edits.
 */
function completeLater(panel: Panel): void {
  const { panel_id } = panel;
  if (panel.device_informations_reloaded || !isOnline(panel_id) || !panelServices.hasBeenEstablished(panel_id!)) return;
  panel.device_informations_reloaded = true;
  void refreshConcept(panel, 'device_informations', 'merge').catch(log.debug);
}

/** Converts an item into the cloud's form. */
export const cloudForm = (panel: Panel, concept: ConceptKey, item: Item): Item =>
  concept === 'device_informations' && panel.isZQ580Family(panel.panel_model)
    ? panel.format580VLAPIDevice(item, false)
    : item;

/** For devices of the ZQ580 family, the cloud keeps the options of the door module in a separate record. */
export const devices = {
  unique648Fields: DOOR_MODULE as readonly string[],
  vplexDashFields: Object.keys(DASHES) as readonly string[],

  /** The local item in the cloud's form. False if there is none. */
  getVLAPIReadyObject(
    this: Panel,
    concept: ConceptKey,
    itemIdentifierKey: string,
    itemIdentifierValue: unknown,
  ): Item | false {
    const item = findItem(itemsOf(this, concept), itemIdentifierKey, itemIdentifierValue);
    return item ? cloudForm(this, concept, item) : false;
  },

  /** Converts a list of devices from the cloud's form, in place. */
  format580DeviceInformationsFromVLAPI(this: Panel, list: Item[]): Item[] {
    if (list.some(({ tipe, device648 }) => tipe !== V_PLEX_BUS && !device648)) completeLater(this);
    for (const device of list) {
      this.format580VLAPIDevice(device, true);
      if (device.tipe === V_PLEX_BUS) this.format580VplexDevice(device);
    }
    return list;
  },

  /** Converts a device from the cloud's form in place, or into the cloud's form as a copy. */
  format580VLAPIDevice(this: Panel, device: Item, isIncoming: boolean): Item {
    if (!isIncoming) {
      const sent = copy(device);
      const options: Item = { number: device.number };
      for (const field of DOOR_MODULE) {
        if (sent[field] !== undefined) options[field] = sent[field];
        delete sent[field];
      }
      return { ...sent, device648_attributes: options };
    }
    const options = device.device648 as Item | undefined;
    if (!options) return device;
    for (const field of DOOR_MODULE.filter((name) => name in options)) {
      const value = options[field];
      if (!SITE_CODE.test(field)) device[field] = value;
      else if (value === null) completeLater(this);
      else device[field] = typeof value === 'string' ? value.trim() : value; // the panel adds blanks
    }
    delete device.device648;
    return device;
  },

  format580VplexDevice(this: Panel, device: Item): Item {
    if (device.private_door === null && PanelCapabilitiesService.supportsPrivateDoors(panelEntryOf(this.panel_id)))
      device.private_door = 'N';
    for (const [field, meant] of Object.entries(DASHES)) {
      const value = device[field];
      if (typeof value === 'string' && value.includes('-')) device[field] = meant;
    }
    return device;
  },
};
