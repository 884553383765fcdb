import type { Fields } from './fields';
import type { Kind } from './models';

/** One concept as a kind of panel has it. */
export interface Concept {
  /** Its place on the programming pages. */
  readonly order: number;
  /** Has a form on the page with everything. */
  readonly full?: boolean;
  readonly list?: boolean;
  readonly title?: string;
  readonly fields: Fields;
  /** What its records hold besides, and what begins otherwise than with the default of its field. */
  readonly initial?: Readonly<Record<string, unknown>>;
}

/** Nothing where a kind of panel has no such concept. */
export type Describe = (kind: Kind) => Concept | undefined;

export const nameLength = (kind: Kind): number => (kind.family === 'ZQ' ? 32 : 16);
