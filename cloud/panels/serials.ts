import type { FieldErrors } from './check';
import type { ProgrammedConcept } from './definitions';
import { DIGITS, SENSOR } from './fields';
import { type Item, type Memory, textOf } from './memory';
import type { Kind } from './models';

const SERIALS: Partial<Record<ProgrammedConcept, { field: string; pattern: RegExp }>> = {
  zone_informations: { field: 'serial_no', pattern: new RegExp(`^${SENSOR}$`) },
  output_informations: { field: 'serial_num', pattern: new RegExp(`^${DIGITS}$`) },
  device_informations: { field: 'serial_num', pattern: new RegExp(`^${DIGITS}$`) },
};

/** Sensors with several contacts, each of which can be a zone of its own. */
const MANY_CONTACTS = /^0[178]/;

function isWireless({ family }: Kind, name: ProgrammedConcept, item: Item): boolean {
  if (name === 'device_informations' && family === 'ZQ') return item.comm_type === 'W';
  return item.wireless === 'Y' && item.network !== 'Y';
}

/** Checks the serial number. Without one, or with that of another zone, a wireless item could never report. */
export function whyNotSerial(
  memories: readonly Memory[],
  name: ProgrammedConcept,
  after: Item,
  before: Item | undefined,
): FieldErrors {
  const serial = SERIALS[name];
  if (!serial || !isWireless(memories[0].kind, name, after)) return {};
  const { field, pattern } = serial;
  // The panel never refuses a serial number that it already has.
  const decisive = [field, 'wireless', 'comm_type', 'contact_no'];
  if (before && decisive.every((key) => textOf(after[key]) === textOf(before[key]))) return {};
  const number = textOf(after[field]);
  if (!number) return { [field]: ['is missing'] };
  if (!pattern.test(number)) return { [field]: ['is not valid'] };
  if (name !== 'zone_informations') return {};
  const holder = memories
    .flatMap((memory) => memory.list(name))
    .find(
      (zone) =>
        Number(zone.number) !== Number(after.number) &&
        zone.serial_no === number &&
        (!MANY_CONTACTS.test(number) || textOf(zone.contact_no || '0') === textOf(after.contact_no || '0')),
    );
  return holder ? { [field]: [`is in use by zone ${Number(holder.number)}, ${textOf(holder.name).trim()}`] } : {};
}
