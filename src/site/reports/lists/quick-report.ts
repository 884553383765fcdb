import type { Id } from '@/common/api/odata';
import type { Column, Order } from '@/common/widgets/table/columns';

/** A report without settings. Each has a file of its own in this folder. */
export interface QuickReport<Row extends object> {
  readonly title: string;
  readonly load: (dealerId: Id) => Promise<readonly Row[]>;
  /** The beginning of the message if the report can't be loaded. */
  readonly failure?: string;
  readonly columns: readonly Column<Row>[];
  readonly order?: readonly Order[];
  /** What the rows are, for the text with their number. Default: "Systems". */
  readonly items?: string;
}

/** For a report that depends on the address or on the current dealer. */
export type MakeReport<Row extends object> = (params: Record<string, string>) => QuickReport<Row>;
