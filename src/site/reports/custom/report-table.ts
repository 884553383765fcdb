import type { CustomReport } from '@/common/reports/custom-report';
import { reportColumns } from '@/common/reports/report-columns';
import type { Column, Order } from '@/common/widgets/table/columns';
import { asBoolean } from '../../tables/table-cells';

/** The columns of the mailed file, but with icons for "yes" and "no". */
export function columnsOf(report: CustomReport): Column<object>[] {
  const header = report.question()?.HeaderMap ?? [];
  return reportColumns(header).map((column, place) =>
    header[place].type === 'boolean' ? { ...column, ...asBoolean(column.key) } : column,
  );
}

/** A report on new systems begins with the newest. */
export const orderOf = ({ ConfigData }: CustomReport): Order[] | undefined =>
  ConfigData.report_type === 'new_systems' ? ['-control_system.created_at'] : undefined;
