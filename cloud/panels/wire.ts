import { DOOR_MODULE, SITE_CODES, VPLEX } from './concepts/devices';
import type { ProgrammedConcept } from './definitions';
import { blankOf, type Item, type Memory, textOf } from './memory';
import { doorNumber } from './models';

/** The name that wraps each item of a concept: each of the "zone_informations" is a "zone_information". */
export const itemKey = (concept: string): string =>
  concept === 'zone_statuses' ? 'zone_status' : concept.replace(/ies$/, 'y').replace(/s$/, '');

/** The values of fields that don't exist on a V-Plex bus. */
const VPLEX_DASHES = {
  auto_force: '-',
  comm_type: '-',
  door_force: '-',
  door_rts: '-',
  fire_exit: '-',
  output_grp: '-',
  override: '-',
  prg_648: '-',
  public_dr: '-',
  private_door: '-',
  serial_num: '--------',
};

const padded = (item: Item) => Object.fromEntries(SITE_CODES.map((key) => [key, textOf(item[key]).padEnd(8)]));

function largeDevice(whole: Item, { hasDoorModule = true }: Item): Item {
  const own = Object.entries(whole).filter(([key]) => !DOOR_MODULE.includes(key));
  const device: Item = {
    ...Object.fromEntries(own),
    strk_time: textOf(whole.strk_time).padStart(3),
    hy_number: Number(whole.number) > 500 ? whole.number : '',
    gy_number: String(doorNumber(whole.number)),
  };
  if (whole.tipe === VPLEX)
    return { ...device, ...Object.fromEntries(Object.entries(VPLEX_DASHES).filter(([key]) => key in device)) };
  if (!hasDoorModule) return device;
  const options = { ...whole, ...padded(whole) };
  return { ...device, device648: Object.fromEntries(DOOR_MODULE.map((key) => [key, options[key as keyof Item]])) };
}

/** Codes are never answered. They are replaced by as many stars as their field has digits. */
function codeHider({ kind }: Memory, armMode: unknown) {
  const code = kind.family === 'ZQ' && armMode === 'N' ? '******' : '****';
  return (whole: Item): Item => ({ ...whole, code, user_pin: whole.user_pin ? '******' : '' });
}

/**
 * Returns a function that answers the records of a concept as the panel does, with all fields of this kind of panel.
 */
export function toWireFormat(memory: Memory, name: ProgrammedConcept): (held: Item) => Item {
  const concept = memory.concept(name);
  if (!concept) return (held) => held;
  const blank = Object.entries(blankOf(concept));
  const whole = (held: Item): Item => {
    const record: Item = {};
    for (const [key, value] of blank) record[key] = key in held ? held[key] : value;
    return record;
  };
  if (name === 'user_codes') {
    const hide = codeHider(memory, memory.record('system_options')?.arm_mode);
    return (held) => hide(whole(held));
  }
  if (name === 'card_formats') return (held) => ({ ...whole(held), ...padded(held) });
  if (name === 'device_informations' && memory.kind.family === 'ZQ') return (held) => largeDevice(whole(held), held);
  if (name !== 'profiles') return whole;
  return ({ linked_profile_id, ...held }) => ({ ...whole(held), ...(!!linked_profile_id && { linked_profile_id }) });
}
