import { DAY } from '@/common/lib/time-spans';
import { Clock } from './clock';

/** Records by their id, in the order they were added. */
export class Table<Row extends object, Key extends keyof Row = Extract<'id', keyof Row>> {
  readonly #rows = new Map<number, Row>();
  readonly #key: Key;
  #next: number;

  /** `first` is the lowest id of the table. Later records get the number after the highest one. */
  constructor(first: number, rows: Iterable<Row> = [], key = 'id' as Key) {
    this.#next = first;
    this.#key = key;
    for (const row of rows) this.put(row);
  }

  get size(): number {
    return this.#rows.size;
  }
  [Symbol.iterator](): IterableIterator<Row> {
    return this.#rows.values();
  }
  get(id: unknown): Row | undefined {
    return this.#rows.get(Number(id));
  }
  filter(isWanted: (row: Row) => unknown): Row[] {
    return [...this.#rows.values()].filter(isWanted);
  }
  find(isWanted: (row: Row) => unknown): Row | undefined {
    for (const row of this.#rows.values()) if (isWanted(row)) return row;
    return undefined;
  }
  /** Adds a new record and gives it an id. */
  add(row: Omit<Row, Key>): Row {
    return this.put({ ...row, [this.#key]: this.#next } as Row);
  }
  put(row: Row): Row {
    const id = Number(row[this.#key]);
    this.#rows.set(id, row);
    this.#next = Math.max(this.#next, id + 1);
    return row;
  }
  delete(id: unknown): boolean {
    return this.#rows.delete(Number(id));
  }
}

/**
 * All data of the stand-in. A section is a function that makes its initial content. It runs when the section is first
 * used, and needs no entry anywhere: `world.of(customers)`.
 */
export class World {
  readonly clock = new Clock();
  /** The time of the start. All dates in the demo world are relative to it. */
  readonly start = this.clock.now();
  /** The network address of all callers. */
  visitor = '203.0.113.10';
  #serial = 900_000;
  readonly #sections = new Map<(world: World) => unknown, unknown>();

  /** The time a number of days before the start. */
  daysAgo(days: number): string {
    return new Date(this.start - days * DAY).toISOString();
  }

  /** A new id for a record within another one. */
  serial(): number {
    return ++this.#serial;
  }

  of<Section>(make: (world: World) => Section): Section {
    if (!this.#sections.has(make)) this.#sections.set(make, make(this));
    return this.#sections.get(make) as Section;
  }
}
