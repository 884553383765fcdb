import type { Id } from '@/common/api/odata';
import type { Column, Order } from '@/common/widgets/columns';

/** A list that is looked at as it is. Each has a file of its own here. */
export interface QuickReport<Row extends object> {
  readonly title: string;
  readonly load: (dealerId: Id) => Promise<readonly Row[]>;
  readonly columns: readonly Column<Row>[];
  readonly order?: readonly Order[];
}
