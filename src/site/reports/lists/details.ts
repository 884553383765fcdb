import type { Column } from '@/common/widgets/table/columns';
import { dashProperty, type RowWith } from '../../tables/table-cells';

type ColumnOf<Path extends string> = Path extends string ? Column<RowWith<Path>> : never;

/** Columns that are hidden at first. `paths` contains their labels, and where in the row their values stand. */
export const details = <Path extends string>(paths: Readonly<Record<string, Path>>): ColumnOf<Path>[] =>
  Object.entries(paths).map(
    ([label, path]) => ({ key: path, label, ...dashProperty(path), hidden: true }) as Column<never> as ColumnOf<Path>,
  );

/** The hidden columns with a system's address. */
export const address = <System extends string = ''>(system = '' as System) =>
  details({
    'Postal Code': `${system}postal_code`,
    Address: `${system}address_1`,
    City: `${system}city`,
    State: `${system}state`,
    Country: `${system}country`,
  } as const);
