import type { Fields } from './fields';
import type { Kind } from './models';

/** A concept as one kind of panel has it. */
export interface Concept {
  /** Its position on the programming pages. */
  readonly order: number;
  /** Whether it has a form in full programming. */
  readonly full?: boolean;
  readonly list?: boolean;
  readonly title?: string;
  readonly fields: Fields;
  /** Fields that no form shows, and first values that differ from the defaults of their fields. */
  readonly initial?: Readonly<Record<string, unknown>>;
}

/** Returns undefined if this kind of panel doesn't have the concept. */
export type Describe = (kind: Kind) => Concept | undefined;

export const nameLength = (kind: Kind): number => (kind.family === 'ZQ' ? 32 : 16);
