import { Clock } from './clock';

/** Records by their id, in the order they were added. */
export class Table<Row extends object, Key extends keyof Row = Extract<'id', keyof Row>> {
  readonly #rows = new Map<number, Row>();
  readonly #key: Key;
  #next: number;

  /** `first` is the lowest id of the table's block; records added later are numbered on from the highest. */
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
  /** Numbers and keeps a new record. */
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
 * All that the stand-in holds. A section is a function that makes its first content, so nothing is made before somebody
 * asks, and a new section needs no entry anywhere: `world.of(customers)`.
 */
export class World {
  readonly clock = new Clock();
  /** The moment of the start: everything in the demo world is dated from here. */
  readonly start = this.clock.now();
  /** The address that callers come from. */
  visitor = '203.0.113.10';
  #serial = 900_000;
  readonly #sections = new Map<(world: World) => unknown, unknown>();

  /** That many days before the start. */
  daysAgo(days: number): string {
    return new Date(this.start - days * 86_400_000).toISOString();
  }

  /** A number for a record inside another one. */
  serial(): number {
    return ++this.#serial;
  }

  of<Section>(make: (world: World) => Section): Section {
    if (!this.#sections.has(make)) this.#sections.set(make, make(this));
    return this.#sections.get(make) as Section;
  }
}
