import { pad } from '@/common/lib/numbers';
import type { Concept } from './concept';
import { FIXED_AREAS } from './concepts/areas';
import { ON_KEYPAD_BUS } from './concepts/zones';
import { conceptsOf, type ProgrammedConcept } from './definitions';
import { deviceNumber, type Kind } from './models';

/** An item of a list, or a concept that is a single record. */
export type Item = Record<string, unknown>;
export type Contents = Item[] | Item | undefined;

/** A stored value as text. What is neither text nor number counts as empty. */
export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

/** All fields of a record, with their first values. */
export const blankOf = ({ fields, initial }: Concept): Item => ({
  ...Object.fromEntries(Object.entries(fields).map(([key, { DISPLAY }]) => [key, DISPLAY.Default_Value ?? ''])),
  ...initial,
});

const LAST_HOST_ZONE = 200;
const isOnKeypadBus = (options?: Item) => ON_KEYPAD_BUS.includes(textOf(options?.kpad_input));

const byNumber = (one: Item, other: Item) => Number(one.number) - Number(other.number);

/**
 * The programming of a panel, as stored in the panel itself or as the cloud's copy. Only values that were set are
 * stored. All others are added when a record is read, so a panel with new firmware has the new fields at once.
 */
export class Memory {
  readonly #kind: () => Kind;
  readonly #first: (concept: ProgrammedConcept) => Contents;
  readonly #held = new Map<ProgrammedConcept, Contents>();
  #otherZones?: readonly Item[];

  /**
   * `first` creates the first content of a concept, when somebody asks for it. `otherZones` are those that a panel gets
   * in place of its own when it joins the keypad bus of another maker's panel. The cloud's copy has none: it changes
   * when the panel is read.
   */
  constructor(kind: () => Kind, first: (concept: ProgrammedConcept) => Contents, otherZones?: readonly Item[]) {
    this.#kind = kind;
    this.#first = first;
    this.#otherZones = otherZones;
  }

  get kind(): Kind {
    return this.#kind();
  }

  concept(name: ProgrammedConcept): Concept | undefined {
    return conceptsOf(this.kind)[name];
  }

  /** The items of a list, by number. Empty if the panel doesn't have this list. */
  list(name: ProgrammedConcept): Item[] {
    const contents = this.concept(name) && this.#contents(name);
    return Array.isArray(contents) ? contents : [];
  }

  /** Undefined if the record was never read from the panel. */
  record(name: ProgrammedConcept): Item | undefined {
    const contents = this.concept(name) && this.#contents(name);
    return Array.isArray(contents) ? undefined : contents;
  }

  find(name: ProgrammedConcept, id: unknown): Item | undefined {
    const number = name === 'device_informations' ? deviceNumber(id) : Number(id);
    return this.list(name).find((item) => Number(item.number) === number);
  }

  /** Whether a zone with this number belongs to the panel for which a communicator reports. */
  isHostZone(number: unknown): boolean {
    return Number(number) <= LAST_HOST_ZONE && isOnKeypadBus(this.record('system_options'));
  }
  /** The zones of that panel, also while the communicator does not listen to it. */
  get hostZones(): readonly Item[] {
    const options = this.record('system_options');
    return isOnKeypadBus(options) ? this.#lowZones() : (this.#otherZones ?? []);
  }

  /** Adds an item, or changes the given fields of an existing one. */
  put(name: ProgrammedConcept, fields: Item): void {
    const concept = this.concept(name);
    if (!concept) return;
    if (concept.list) {
      const known = this.find(name, fields.number);
      const number = known?.number ?? pad(textOf(fields.number), concept.fields.number.DISPLAY.ZEROPAD ?? 0);
      if (known) Object.assign(known, fields, { number });
      else this.#held.set(name, [...this.list(name), { ...fields, number }].sort(byNumber));
    } else {
      const before = this.record(name);
      this.#held.set(name, { ...before, ...fields });
      if (isOnKeypadBus(before) !== isOnKeypadBus(this.record(name))) this.#changeZones();
    }
    this.#follow(name, fields);
  }

  remove(name: ProgrammedConcept, id: unknown): void {
    const gone = this.find(name, id);
    if (!gone) return;
    // There is exactly one arming schedule, which can only be cleared.
    const rest = name === 'schedules' ? [{ number: gone.number }] : this.list(name).filter((item) => item !== gone);
    this.#held.set(name, rest);
  }

  /** Creates the first content of all concepts now, because it depends on the panel's record, which will change. */
  settle(): void {
    for (const name of Object.keys(conceptsOf(this.kind)) as ProgrammedConcept[]) this.#contents(name);
  }

  /** Copies a concept from another memory. */
  take(name: ProgrammedConcept, from: Memory): void {
    this.#held.set(name, structuredClone(from.#contents(name)));
  }

  /** Makes the changes that a panel makes by itself after this one. */
  #follow(name: ProgrammedConcept, fields: Item): void {
    const areas = name === 'system_options' && FIXED_AREAS[textOf(fields.arm_mode)];
    if (areas) {
      this.#held.set(
        'area_informations',
        this.list('area_informations').filter(({ number }) => Number(number) <= areas),
      );
    }
    if (name === 'communication_paths' && Number(fields.number) === 1 && 'trn_delay' in fields)
      for (const path of this.list(name)) path.trn_delay = fields.trn_delay;
  }

  #lowZones(): Item[] {
    return this.list('zone_informations').filter(({ number }) => Number(number) <= LAST_HOST_ZONE);
  }
  #changeZones(): void {
    if (!this.#otherZones) return;
    const low = this.#lowZones();
    const rest = this.list('zone_informations').filter((zone) => !low.includes(zone));
    this.#held.set('zone_informations', [...structuredClone(this.#otherZones), ...rest]);
    this.#otherZones = low;
  }

  #contents(name: ProgrammedConcept): Contents {
    if (!this.#held.has(name)) this.#held.set(name, this.#first(name));
    return this.#held.get(name);
  }
}
