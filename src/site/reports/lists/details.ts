import type { Column } from '@/common/widgets/table/columns';
import { dashProperty } from '../../tables/table-cells';

/** Columns that are only shown when asked for: their labels, and where in the row they stand. */
export const details = <Row>(paths: Record<string, string>): Column<Row>[] =>
  Object.entries(paths).map(([label, path]) => ({ key: path, label, ...dashProperty<Row>(path), hidden: true }));

/** Where a system is. */
export const address = <Row>(system = ''): Column<Row>[] =>
  details({
    'Postal Code': `${system}postal_code`,
    Address: `${system}address_1`,
    City: `${system}city`,
    State: `${system}state`,
    Country: `${system}country`,
  });
