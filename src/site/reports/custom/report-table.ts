import type { CustomReport } from '@/common/reports/custom-report';
import { reportColumns } from '@/common/reports/report-columns';
import type { Column, Order } from '@/common/widgets/table/columns';
import { asBoolean } from '../../tables/table-cells';

/** As in the file that is mailed, with signs for "yes" and "no". */
export function columnsOf(report: CustomReport): Column<object>[] {
  const header = report.question()?.HeaderMap ?? [];
  return reportColumns(header).map((column, place) =>
    header[place].type === 'boolean' ? { ...column, ...asBoolean(column.key) } : column,
  );
}

/** What is new comes first. */
export const orderOf = ({ ConfigData }: CustomReport): Order[] | undefined =>
  ConfigData.report_type === 'new_systems' ? ['-control_system.created_at'] : undefined;
