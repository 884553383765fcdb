import type { Column } from '@/common/widgets/table/columns';
import { dashProperty } from '../../tables/table-cells';

/** Columns that are hidden at first. `paths` contains their labels, and where in the row their values stand. */
export const details = <Row>(paths: Record<string, string>): Column<Row>[] =>
  Object.entries(paths).map(([label, path]) => ({ key: path, label, ...dashProperty<Row>(path), hidden: true }));

/** The hidden columns with a system's address. */
export const address = <Row>(system = ''): Column<Row>[] =>
  details({
    'Postal Code': `${system}postal_code`,
    Address: `${system}address_1`,
    City: `${system}city`,
    State: `${system}state`,
    Country: `${system}country`,
  });
