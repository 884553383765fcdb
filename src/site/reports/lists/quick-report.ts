import type { Id } from '@/common/api/odata';
import type { Column, Order } from '@/common/widgets/table/columns';

/** A list that is looked at as it is. Each has a file of its own here. */
export interface QuickReport<Row extends object> {
  readonly title: string;
  readonly load: (dealerId: Id) => Promise<readonly Row[]>;
  /** Said when it could not be loaded, before the cloud's own words. */
  readonly failure?: string;
  readonly columns: readonly Column<Row>[];
  readonly order?: readonly Order[];
  /** What the rows are, for the counter: "Systems" unless given. */
  readonly items?: string;
}

/** For a list that follows from its address or from the dealer shown. */
export type MakeReport<Row extends object> = (params: Record<string, string>) => QuickReport<Row>;
