/** Writes numbers bit by bit, in the formats of H.264. */
export class Bits {
  readonly #bytes: number[] = [];
  #byte = 0;
  #filled = 0;

  fixed(value: number, length: number): this {
    for (let place = length - 1; place >= 0; place--) {
      this.#byte = (this.#byte << 1) | ((value >>> place) & 1);
      if (++this.#filled < 8) continue;
      this.#bytes.push(this.#byte);
      this.#byte = 0;
      this.#filled = 0;
    }
    return this;
  }
  /** Writes numbers in a format that needs few bits for small ones. */
  count(...values: readonly number[]): this {
    for (const value of values) {
      const zeros = 31 - Math.clz32(value + 1);
      this.fixed(0, zeros).fixed(value + 1, zeros + 1);
    }
    return this;
  }
  toFullByte(): this {
    while (this.#filled) this.fixed(0, 1);
    return this;
  }
  raw(bytes: Iterable<number>): this {
    for (const byte of bytes) this.#bytes.push(byte);
    return this;
  }
  end(): readonly number[] {
    this.fixed(1, 1).toFullByte();
    return this.#bytes;
  }
}

/** A unit of the stream. Extra bytes make sure that nothing in it looks like the beginning of the next unit. */
export function unit(kind: number, bits: Bits): Uint8Array {
  const out = [kind];
  let zeros = 0;
  for (const byte of bits.end()) {
    if (zeros >= 2 && byte <= 3) {
      out.push(3);
      zeros = 0;
    }
    out.push(byte);
    zeros = byte ? 0 : zeros + 1;
  }
  return Uint8Array.from(out);
}
