import type { ReportColumn, ReportColumnType } from '@/common/api/custom-reports';
import { date } from '@/common/filters/dates';
import { control_system_comm_type, control_system_hardware_model } from '@/common/filters/systems';
import { titlecase } from '@/common/filters/text';
import { type Column, type Value, valueAt } from '@/common/widgets/table/columns';

/** Writes a moment. For mailed reports this can be in another time zone than that of the user who creates them. */
type WriteMoment = (moment: string) => string;
const here: WriteMoment = (moment) => date(moment, 'MMM d, y h:mm a');

const FORMS: Readonly<Record<ReportColumnType, (value: string, write: WriteMoment, edition: string) => string>> = {
  hardware_model: (model, _, edition) => control_system_hardware_model(model, edition),
  comm_type: (kind) => kind && control_system_comm_type(kind),
  boolean: (value) => (value === 'false' ? 'N' : 'Y'),
  string_titlecase: (text) => titlecase(text),
  datetime_tz_12: (moment, write) => moment && write(moment),
  datetime_raw_12: (moment) => date(moment, 'MM/dd/yyyy h:mm a', 'UTC'),
};

export const COLUMN_TYPES: readonly string[] = Object.keys(FORMS);

const toText = (value: Value) => (value === undefined ? '-' : String(value));

/** The columns of a custom report, both for the screen and for mailed files. */
export const reportColumns = (header: readonly ReportColumn[], write = here): Column<object>[] =>
  header.map(({ name, field, type, visible }) => ({
    key: field,
    label: name,
    hidden: visible === false,
    value: (row) => valueAt(row, field),
    text(row) {
      const value = valueAt(row, field);
      if (!type || value === undefined) return toText(value);
      const edition = String(valueAt(row, `${field}_name`) ?? '');
      return FORMS[type](String(value), write, edition) || '-';
    },
  }));
