import { pad } from '@/common/lib/numbers';
import type { Concept } from './concept';
import { FIXED_AREAS } from './concepts/areas';
import { conceptsOf, type ProgrammedConcept } from './definitions';
import { deviceNumber, type Kind } from './models';

/** An item of a list, or a concept that is one record. */
export type Item = Record<string, unknown>;
export type Contents = Item[] | Item | undefined;

/** A stored value as text. What is neither text nor number counts as empty. */
export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

/** All that a record holds, as it begins. */
export const blankOf = ({ fields, initial }: Concept): Item => ({
  ...Object.fromEntries(Object.entries(fields).map(([key, { DISPLAY }]) => [key, DISPLAY.Default_Value ?? ''])),
  ...initial,
});

const byNumber = (one: Item, other: Item) => Number(one.number) - Number(other.number);

/**
 * One memory of a panel's programming: its own, or the cloud's copy. Only what was set is held; what a kind of panel has
 * besides is added when it is read, so a panel with new firmware has the new fields at once.
 */
export class Memory {
  readonly #kind: () => Kind;
  readonly #first: (concept: ProgrammedConcept) => Contents;
  readonly #held = new Map<ProgrammedConcept, Contents>();

  /** `first` makes what a concept holds until it is written to; it is asked when somebody first wants to know. */
  constructor(kind: () => Kind, first: (concept: ProgrammedConcept) => Contents) {
    this.#kind = kind;
    this.#first = first;
  }

  get kind(): Kind {
    return this.#kind();
  }

  concept(name: ProgrammedConcept): Concept | undefined {
    return conceptsOf(this.kind)[name];
  }

  /** The items of a list, by number. A list that the panel has no use for is empty. */
  list(name: ProgrammedConcept): Item[] {
    const contents = this.concept(name) && this.#contents(name);
    return Array.isArray(contents) ? contents : [];
  }

  /** Nothing where the record was never read from the panel. */
  record(name: ProgrammedConcept): Item | undefined {
    const contents = this.concept(name) && this.#contents(name);
    return Array.isArray(contents) ? undefined : contents;
  }

  find(name: ProgrammedConcept, id: unknown): Item | undefined {
    const number = name === 'device_informations' ? deviceNumber(id) : Number(id);
    return this.list(name).find((item) => Number(item.number) === number);
  }

  /** Adds an item, or changes the fields that are given. */
  put(name: ProgrammedConcept, fields: Item): void {
    const concept = this.concept(name);
    if (!concept) return;
    if (concept.list) {
      const known = this.find(name, fields.number);
      const number = known?.number ?? pad(textOf(fields.number), concept.fields.number.DISPLAY.ZEROPAD ?? 0);
      if (known) Object.assign(known, fields, { number });
      else this.#held.set(name, [...this.list(name), { ...fields, number }].sort(byNumber));
    } else this.#held.set(name, { ...this.record(name), ...fields });
    this.#follow(name, fields);
  }

  remove(name: ProgrammedConcept, id: unknown): void {
    const gone = this.find(name, id);
    if (!gone) return;
    // The one arming schedule can only be cleared.
    const rest = name === 'schedules' ? [{ number: gone.number }] : this.list(name).filter((item) => item !== gone);
    this.#held.set(name, rest);
  }

  /** Makes everything that it begins with, before the record changes that it is made from. */
  settle(): void {
    for (const name of Object.keys(conceptsOf(this.kind)) as ProgrammedConcept[]) this.#contents(name);
  }

  /** Makes the concept what it is in another memory. */
  take(name: ProgrammedConcept, from: Memory): void {
    this.#held.set(name, structuredClone(from.#contents(name)));
  }

  /** What changes in the panel along with a change. */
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

  #contents(name: ProgrammedConcept): Contents {
    if (!this.#held.has(name)) this.#held.set(name, this.#first(name));
    return this.#held.get(name);
  }
}
