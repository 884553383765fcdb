/*
 * Builds the parts of table columns that show, sort, link or act on a row. Most functions take
 * paths, read them with `valueAt` when a row is handed in, and turn the result into text through
 * `readable` or `dash`; `shown` then uses one text both as value and as display. Rights are asked
 * inside the returned functions, so a column that was built before the user changed still answers
 * correctly. The job columns first parse the JSON texts of their record, and a text that can't be
 * read leads to a default instead of an error.
 */
import { isMissing } from '@/common/lib/model';
import type { JobGroup } from '@/common/api/jobs';
import { isVideoOnly } from '@/common/config/panel-models';
import { date } from '@/common/filters/dates';
import type { FilterName } from '@/common/filters/registry';
import { control_system_comm_type, control_system_hardware_model } from '@/common/filters/systems';
import { titlecase } from '@/common/filters/text';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { UserService } from '@/common/session/user-service';
import { mdiClose, mdiPencil } from '@quasar/extras/mdi-v7';
import { QBtn, QLinearProgress } from 'quasar';
import { h, type VNode } from 'vue';
import { type CellLink, type Column, type Value, valueAt } from '@/common/widgets/table/columns';
import ConfirmButton from '@/common/widgets/confirm-button.vue';
import ConvertBool from '@/common/widgets/display/convert-bool.vue';
import SpokenIcon from '@/common/widgets/display/spoken-icon.vue';
import { deleteIcon } from './delete-button';

// What the columns of the site's tables have in common. Each function gives the part of a column that follows from a
// path into the row: `{ key: 'model', label: 'Type', ...asHardwareModel('panels[0].hardware_model') }`.

type Open = Record<string, unknown>;
type Content<Row> = Pick<Column<Row>, 'value' | 'text' | 'cell' | 'link'>;

/**
 * Null and undefined become an empty text, while 0 and `false` stay "0" and "false". Dates become
 * ISO texts, whose alphabetical order is their order in time.
 */
const readable = (value: Value) => (value instanceof Date ? value.toISOString() : String(value ?? ''));
/**
 * Only undefined gets the dash, which is what a broken path gives. A field that exists but is
 * empty stays empty.
 */
const dash = (value: Value) => (value === undefined ? '-' : readable(value));

/** For columns that are sorted by the text that they show. */
const shown = <Row>(text: (row: Row) => string): Content<Row> => ({ value: text, text });

/** A row with this path. The compiler refuses a column whose path the rows don't have. */
export type RowWith<Path extends string> = string extends Path
  ? unknown
  : Path extends `${infer Name}.${infer Rest}`
    ? Name extends `${infer List}[0]`
      ? { readonly [Field in List]?: readonly RowWith<Rest>[] }
      : { readonly [Field in Name]?: RowWith<Rest> }
    : { readonly [Field in Path]?: unknown };

/**
 * The raw value is kept beside the text, so a missing one stays undefined for sorting and doesn't
 * become a dash.
 */
export const dashProperty = <Path extends string>(path: Path): Content<RowWith<Path>> => ({
  value: (row) => valueAt(row, path),
  text: (row) => dash(valueAt(row, path)),
});

/**
 * A missing name becomes empty, but the space between the two remains.
 */
export const getFormattedName = <Row>(firstPath: string, lastPath: string): Content<Row> =>
  shown((row) => `${readable(valueAt(row, firstPath))} ${readable(valueAt(row, lastPath))}`);

/** Applies one of the display filters. They are loaded only with a table that uses one. No caller yet. */
export const appliedColumnFilters = <Row>(
  path: string,
  filterName: FilterName,
  filters: Readonly<Record<FilterName, (value: unknown) => unknown>>,
): Content<Row> => shown((row) => readable(filters[filterName](valueAt(row, path)) as Value));

// ---- Dates ----------------------------------------------------------------------------------------------------------

/** A time in the browser's time zone: the day, and below it the hour, or a single line in the given format. */
export const asDateTime = <Path extends string>(path: Path, format?: string): Content<RowWith<Path>> => ({
  value: (row) => valueAt(row, path),
  text: (row) => date(valueAt(row, path), format ?? 'MMM d, y h:mm a') || '-',
  ...(!format && {
    // This cell exists only if no format was given: spreading `false` adds nothing to the object.
    cell(row: RowWith<Path>) {
      const value = valueAt(row, path);
      if (!value) return h('span', '-');
      const time = h('small', { class: 'block quiet' }, date(value, 'shortTime'));
      return h('span', { class: 'text-no-wrap' }, [date(value), time]);
    },
  }),
});
export const asDateTimeFormatted = <Path extends string>(path: Path, format = 'short') => asDateTime(path, format);

/** A time by the panel's clock. It is shown as it was written, whatever time zone the browser has. */
export const asLiteralDateTime = <Row>(path: string, format = 'MM/dd/yyyy h:mm a'): Content<Row> => ({
  value: (row) => valueAt(row, path),
  // Formatting in UTC undoes the conversion to local time: 15:07Z reads 3:07 PM in every browser.
  text: (row) => date(valueAt(row, path), format, 'UTC') || '-',
});

/** The date of a firmware. It is written with the month first, but sorted by the year. */
export const asFirmwareDate = <Row>(field: keyof Row & string): Content<Row> => ({
  // "05-01-19" becomes "2019-05-01", so that comparing texts compares dates. Every year is taken
  // as 20xx, and a text of another form is left unchanged.
  value: (row) => String(row[field] ?? '').replace(/^(\d\d)-(\d\d)-(\d\d)$/, '20$3-$1-$2'),
  text: (row) => String(row[field] ?? '').replaceAll('-', '/') || '-',
});

// ---- Systems and panels ---------------------------------------------------------------------------------------------

/** An icon on the screen, and "Y" or "N" for searching, sorting and files. Everything except `false` is a "Yes". */
export const asBoolean = <Row>(path: string): Content<Row> => {
  // The comparison is made on the text, so `false` and "false" are both off. A missing flag
  // becomes an empty text and is therefore on.
  const isOn = (row: Row) => readable(valueAt(row, path)) !== 'false';
  return {
    ...shown((row) => (isOn(row) ? 'Y' : 'N')),
    cell: (row) =>
      isOn(row)
        ? h(ConvertBool, { value: true, type: 'check' })
        : h(SpokenIcon, { name: mdiClose, label: 'No', color: 'negative' }),
  };
};

export const asHardwareModel = <Row>(path: string, namePath?: string): Content<Row> =>
  shown((row) => {
    // A filled `hardware_model_name` on the row itself wins over the given path.
    const model = valueAt(row, valueAt(row, 'hardware_model_name') ? 'hardware_model_name' : path);
    const edition = namePath ? readable(valueAt(row, namePath)) : '';
    return model === undefined ? '-' : control_system_hardware_model(readable(model), edition);
  });

/**
 * Rows of different lists hold the model under different names, so all three paths are tried and
 * one match is enough.
 */
const hasNoPanel = (row: unknown) =>
  ['panels[0].hardware_model', 'panels_hardware_model', 'panel_hardware_model'].some((path) =>
    isVideoOnly(readable(valueAt(row, path))),
  );

export const commType = <Row>(path: string): Content<Row> =>
  shown((row) => {
    // A system with video only gets a dash even if its record names a connection such as "cell".
    const value = valueAt(row, path);
    return value === undefined || hasNoPanel(row) ? '-' : control_system_comm_type(readable(value));
  });

/** No caller yet. */
export const stringTitlecase = <Row>(path: string): Content<Row> =>
  shown((row) => titlecase(readable(valueAt(row, path))) || '-');

interface AppFlags {
  services_manager_full_app_enabled?: boolean | null;
  services_manager_arming_app_enabled?: boolean | null;
}
export const hasApp = <Row extends AppFlags>(): Content<Row> =>
  shown(({ services_manager_full_app_enabled: full, services_manager_arming_app_enabled: arming }) => {
    // Both flags must be known before an app is named: `full` alone, with `arming` missing, gives
    // a dash.
    if (isMissing(full) || isMissing(arming)) return '-';
    // The order matters if both are on: the result is then "Standard".
    return full ? 'Standard' : arming ? 'Arming' : 'None';
  });

interface Connection {
  panel_comm_type?: string | null;
  panel_country_code?: string | null;
}
export const commCellNumber = <Row extends Connection>(field: keyof Row & string): Content<Row> =>
  shown((row) => {
    // Only the exact type "cell" has a number here; `persistent_w_cell_backup` gets a dash as
    // well.
    if (row.panel_comm_type !== 'cell') return '-';
    // Country code 1 and 5035550178 give "+1 5035550178". Without a code, `trim` removes the space
    // that would be left in front.
    return `${row.panel_country_code ? `+${row.panel_country_code}` : ''} ${String(row[field] ?? '')}`.trim();
  });
export const commIPAddress = <Row extends Connection>(field: keyof Row & string): Content<Row> =>
  shown((row) => (row.panel_comm_type === 'network' ? String(row[field] ?? '-') : '-'));

export const returnFirmware = <Row>(versionPath: string, datePath: string, modifierPath: string): Content<Row> => {
  // Both parts are made text before they are joined, so version 212 and modifier "B" give "212B",
  // and a numeric modifier would be appended, not added.
  const version = (row: Row) => readable(valueAt(row, versionPath)) + readable(valueAt(row, modifierPath));
  const made = (row: Row) => readable(valueAt(row, datePath));
  // An empty `arming_system` hides the firmware, but an absent one doesn't. Rows that don't carry
  // the field therefore still show their version.
  const isNone = (row: Row) =>
    // never connected: the record only contains what was planned
    isVideoOnly(readable(valueAt(row, 'panels[0].hardware_model'))) || valueAt(row, 'panels[0].arming_system') === '';
  // Without a date the `&&` yields an empty text, so the version stands alone and no empty
  // brackets follow it.
  return {
    ...shown((row) => (isNone(row) ? '-' : `${version(row)}${made(row) && ` (${made(row)})`}`)),
    cell: (row) =>
      h('span', isNone(row) ? '-' : [version(row), made(row) && h('small', { class: 'quiet' }, ` (${made(row)})`)]),
  };
};

// ---- Links and buttons ----------------------------------------------------------------------------------------------

const idAt = (row: unknown, path: string) => readable(valueAt(row, path));

/** A link to the system's page, for users who may view systems. */
export const navToSystemView = <Row>(
  customerIdPath: string,
  systemIdPath: string,
  accountPrefixPath: string,
  labelPath: string,
): Content<Row> => {
  // The account prefix must not be empty, while the other three fields only have to be defined. If
  // one condition fails, the row has neither label nor link and shows a dash.
  const isComplete = (row: Row) =>
    Boolean(idAt(row, accountPrefixPath)) &&
    [customerIdPath, systemIdPath, labelPath].every((path) => valueAt(row, path) !== undefined);
  const link: CellLink<Row> = {
    to: 'app.control_system',
    params: (row) =>
      isComplete(row)
        ? { customer_id: idAt(row, customerIdPath), control_system_id: idAt(row, systemIdPath) }
        : undefined,
    // The right is asked on each call, so the same column follows a user who signs in later.
    right: () => UserService.canViewSystems(),
  };
  const value = (row: Row) => (isComplete(row) ? valueAt(row, labelPath) : undefined);
  return { value, text: (row) => dash(value(row)), link };
};

export const navToCustomerSummary = <Row>(
  dealerIdPath: string,
  customerIdPath: string,
  namePath: string,
): Content<Row> => ({
  ...shown((row) => readable(valueAt(row, namePath))),
  link: {
    to: 'app.customers.customersummary',
    params: (row) => ({ dealer_id: idAt(row, dealerIdPath), customer_id: idAt(row, customerIdPath) }),
    right: () => UserService.canViewCustomers(),
  },
});

/** No caller yet. */
export const navToControlSystemEdit = <Row>(customerIdPath: string, systemIdPath: string): Content<Row> => ({
  // An icon has no text of its own, so the value is empty and the column offers nothing to sort
  // by.
  value: () => '',
  cell: () => h(SpokenIcon, { name: mdiPencil, label: 'Edit', size: '18px' }),
  link: {
    to: 'app.control_system_edit',
    params: (row) => ({ customer_id: idAt(row, customerIdPath), control_system_id: idAt(row, systemIdPath) }),
    right: () => UserService.canEditSystems(),
    onlyWithRight: true,
  },
});

/**
 * The name comes from the JSON in `GroupData`. The panel's id is shown only if there is no
 * `GroupData` at all; data without a name gives an empty text.
 */
export const navToPanelFirmWareUpdatePage = (): Content<JobGroup> => ({
  ...shown((row) => (row.GroupData ? part(row.GroupData, 'control_system_name', '') : String(row.PanelId ?? ''))),
  link: {
    to: 'app.control_system.remote_update',
    // The job's `PanelId` is passed as the id of the control system.
    params: (row) => ({ customer_id: idAt(row, 'CustomerId'), control_system_id: idAt(row, 'PanelId') }),
    right: () => true,
  },
});

/**
 * The same right decides the text and the link: users without it see the job's id where others see
 * "View".
 */
export const navToMassProgrammingView = <Row>(dealerIdPath: string, jobIdPath: string): Content<Row> => ({
  ...shown((row) => (UserService.canViewCustomers() ? 'View' : idAt(row, jobIdPath))),
  link: {
    to: 'app.dealer.mass_programming_view',
    params: (row) => ({ dealer_id: idAt(row, dealerIdPath), job_id: idAt(row, jobIdPath) }),
    right: () => UserService.canViewCustomers(),
  },
});

const nothing = () => h('span');

/** Asks, then calls `remove` with the system's id. No caller yet. */
export const deleteControlSystemButton = <Row>(
  remove: (id: string) => unknown,
  idPath: string,
  namePath: string,
): Content<Row> => ({
  value: () => '',
  // The right is checked whenever the cell is drawn. Users without it get an empty element, so the
  // column itself stays.
  cell: (row) =>
    UserService.canDeleteSystems()
      ? deleteIcon({
          // The id is read from the row only when the deletion is confirmed.
          run: () => remove(idAt(row, idPath)),
          title: 'Delete System',
          message: `Deleting system ${idAt(row, namePath)}.  Are you sure? Please note that this will not deactivate the SIM.`,
          'aria-label': `Delete ${idAt(row, namePath)}`,
        })
      : nothing(),
});

/**
 * "Cancel" appears twice with opposite meanings. On the button it calls off the scheduled upgrade
 * and opens the question; inside the question it keeps the schedule, and "Confirm" calls `remove`.
 */
export const deleteScheduledUpgradeButton = <Row>(remove: (id: string) => unknown, idPath: string): Content<Row> => ({
  value: () => '',
  cell: (row) =>
    h(
      ConfirmButton,
      {
        run: () => remove(idAt(row, idPath)),
        message: 'Are you sure you want to delete this schedule?',
        yes: 'Confirm',
        no: 'Cancel',
        danger: true,
        location: 'left',
        flat: true,
        color: 'negative',
      },
      () => 'Cancel',
    ),
});

/** No caller yet. */
export const toOrderDetails = <Row extends { id: number }>(open: (id: number) => unknown): Content<Row> => ({
  value: () => '',
  cell: ({ id }) => h(QBtn, { flat: true, color: 'primary', label: 'Order Details', onClick: () => open(id) }),
});

// ---- What JSON texts inside a record hold ---------------------------------------------------------------------------

/** An unreadable text counts as empty. */
function opened(text: unknown): Open {
  try {
    const record: unknown = JSON.parse(String(text));
    // A null field becomes the text "null", which parses without an error, so the result has to be
    // tested too. Numbers and other simple values also count as empty, while an undefined field
    // fails to parse and ends in the `catch`.
    return typeof record === 'object' && record !== null ? (record as Open) : {};
  } catch {
    return {};
  }
}
const part = (text: unknown, key: string, otherwise = '-') => {
  const value = opened(text)[key];
  // Every falsy value gives way to the default, so a stored 0 or `false` is shown as a dash and
  // not as itself.
  return value ? readable(value as Value) : otherwise;
};

export const getGroupData = (key: string): Content<JobGroup> => shown(({ GroupData }) => part(GroupData, key));
export const getGroupOutput = (key: string): Content<JobGroup> => shown(({ GroupOutput }) => part(GroupOutput, key));
/** No caller yet. */
export const getShipmentInfo = <Row extends { shipment_info?: string | null }>(key: string): Content<Row> =>
  shown(({ shipment_info }) => part(shipment_info, key));
export const getFirmwareUpdatePath = (fromKey: string, toKey: string): Content<JobGroup> => {
  const path = ({ GroupData }: JobGroup) => {
    // The empty default is needed for the test below. With the usual dash a missing version would
    // count as present and give "- - 214".
    const [from, to] = [part(GroupData, fromKey, ''), part(GroupData, toKey, '')];
    return from && to ? `${from} - ${to}` : '-';
  };
  return { ...shown(path), cell: (row) => h('span', { class: 'wrapped' }, path(row)) };
};

// ---- Scheduler job groups -------------------------------------------------------------------------------------------

function updateState({ PanelId, GroupStatus, GroupOutput }: JobGroup): string | number {
  // The order of these checks decides the result. A group without a panel stays empty whatever its
  // status, and a finished or failed one is named as such before its percentage is considered. A
  // text is a final wording, while a number tells `asProgressBar` to draw a bar.
  if (!PanelId) return '';
  // The fallback lets the destructuring work for output that has no `details`.
  const { completion_percentage, message } = (opened(GroupOutput).details ?? {}) as {
    completion_percentage?: number | null;
    message?: string | null;
  };
  if (JobSchedulerService.isCompleteStatus(GroupStatus)) return 'Complete';
  if (JobSchedulerService.isFailedStatus(GroupStatus)) return `Failed - ${message || 'Unknown Error'}`;
  if (['acquired', 'new'].includes(GroupStatus?.toLowerCase())) return 'Pending';
  // An update that hasn't reported a percentage yet counts as 0, so it gets an empty bar.
  return GroupStatus?.toLowerCase() === 'unknown' ? 'Unknown' : (completion_percentage ?? 0);
}

/** The progress of a firmware update. */
export const asProgressBar = (): Content<JobGroup> => {
  const text = (row: JobGroup) => {
    const state = updateState(row);
    return typeof state === 'number' ? `${state}%` : state;
  };
  return {
    ...shown(text),
    cell(row): VNode {
      const state = updateState(row);
      if (typeof state === 'string') return h('span', { class: 'wrapped' }, state);
      // The bar expects a fraction from 0 to 1, so 37.5 becomes 0.375, while the label keeps
      // "37.5%".
      const bar = { value: state / 100, stripe: true, size: '12px', color: 'primary', 'aria-label': text(row) };
      return h('div', { class: 'row items-center no-wrap q-gutter-x-sm' }, [
        h(QLinearProgress, bar),
        h('span', text(row)),
      ]);
    },
  };
};

const PENDING = { acquired: 'Pending', new: 'Pending' };
const OTHERS = { ...PENDING, success: 'Complete', failed: 'Failed' };
/**
 * The keys are the displayed texts, not the statuses. Changing a text in `OTHERS` or `PENDING`
 * without changing it here loses its colour.
 */
const COLORS = { Pending: 'info', Complete: 'positive', Failed: 'negative' };

/** The progress of a mass change. */
export const massProgrammingAsPercentage = (statusPath: string): Content<JobGroup> => {
  const text = (row: JobGroup) => {
    const status = readable(valueAt(row, statusPath));
    // A status that isn't in `OTHERS` is shown as it came. Case matters here, unlike in
    // `updateState`, so "Running" would be shown without a percentage.
    if (!['started', 'running'].includes(status)) return OTHERS[status as keyof typeof OTHERS] ?? status;
    const { complete = 0, failed = 0, total = 0 } = opened(row.GroupOutput) as Record<string, number>;
    // Failed panels count as done: 50 complete and 10 failed of 200 give 30%. A total of 0 is
    // handled apart, because dividing by it would give NaN.
    return `Running... ${total ? `${Math.round(((complete + failed) / total) * 100)}%` : '0 %'}`;
  };
  return {
    ...shown(text),
    cell(row) {
      // The running text contains a changing percentage, so it is recognised by its beginning and
      // not looked up. A text without a colour leaves the class undefined.
      const color = text(row).startsWith('Running') ? 'info' : COLORS[text(row) as keyof typeof COLORS];
      return h('span', { class: color && `text-${color}` }, text(row));
    },
  };
};
