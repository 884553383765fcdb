/*
 * Describes for each kind of record how it is searched and how its results look in the table. The
 * search page picks an entry of HITS by the kind in its address, asks it for columns, and calls
 * `find` with a dealer's id or null, the text, and a callback that receives rows while pages
 * arrive. Links take their parameters from the row and ask `mayOpen` whether the user has access
 * to the target. Where a column has a `cell`, that draws the content, while `value` and `text`
 * hold the plain form.
 */
import type { DealerRow, VendorDeviceRow, VideoDeviceRow } from '@/common/api/report-rows';
import type { Id } from '@/common/api/odata';
import { date } from '@/common/filters/dates';
import { authority_levels } from '@/common/filters/people';
import { titlecase } from '@/common/filters/text';
import type { OnRows } from '@/common/reports/odata-page-service';
import {
  type FoundCustomer,
  type FoundSystem,
  type FoundUser,
  SearchDataService,
} from '@/common/reports/search-data-service';
import StateLink from '@/common/router/state-link.vue';
import type { StateName } from '@/common/router/states';
import type { AllStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import type { CellLink, Column } from '@/common/widgets/table/columns';
import ConvertBool from '@/common/widgets/display/convert-bool.vue';
import StateMark from '@/common/widgets/state-mark.vue';
import { QLinearProgress } from 'quasar';
import { h } from 'vue';
import { mayOpen } from '../login/limits';
import type { Kind } from './kinds';
import ResetPassword from './reset-password.vue';

/** How one kind of record is searched, and which columns the table shows for it. */
interface Hits<Row> {
  /** Without a dealer, searches the records of all dealers. */
  find(dealerId: Id | null, text: string, onRows: OnRows<Row>): Promise<Row[]>;
  /**
   * A function, because some columns depend on the rights and the state of UserService. The search
   * page calls it at the start of each search, so the columns fit that moment and not the time
   * when this module was loaded.
   */
  columns(): Column<Row>[];
  order: string;
}

// Each page makes the dealer of its record the current one. So a result needs nothing but a link.
const link = <Row, N extends StateName<AllStates>>(to: N, params: (row: Row) => object | undefined): CellLink<Row> =>
  ({ to, params, right: () => mayOpen(to) }) as unknown as CellLink<Row>;

const customers: Hits<FoundCustomer> = {
  find: SearchDataService.customerSearch,
  order: 'name',
  columns: () => [
    { key: 'account', label: 'Account', value: (customer) => customer.dealer_account },
    {
      key: 'name',
      label: 'Name',
      value: (customer) => customer.name,
      link: link('app.customers.customersummary', ({ id, dealer_id }) => ({ dealer_id, customer_id: id })),
    },
    { key: 'city', label: 'City', value: (customer) => customer.city },
    { key: 'state', label: 'State', value: (customer) => customer.state_province },
  ],
};

/**
 * The row is the dealer, so its own id becomes `dealer_id`. `more` adds what the target's address
 * needs besides: for "Select", dealer 7 gives dealer_id 7, criteria 'Customers' and an empty
 * parameter, which opens the search page without starting a search.
 */
const toDealer = (to: StateName<AllStates>, more: object = {}) =>
  link<DealerRow, StateName<AllStates>>(to, ({ id }) => ({ dealer_id: id, ...more }));
/**
 * A column that shows the same word in each row, as a link to one page of that dealer. It has no
 * header. The label is also the key, so two of these columns in one table need different labels.
 */
const way = (label: string, to: CellLink<DealerRow>): Column<DealerRow> => ({
  key: label,
  label: '',
  value: () => label,
  link: to,
});

const dealers: Hits<DealerRow> = {
  // Ignores the dealer's id, since dealers are not searched within a dealer. This kind is only
  // offered to users for whom `isSupervisorAccessible` holds.
  find: (_, text, onRows) => SearchDataService.dealersSearch(text, onRows),
  order: 'name',
  columns: () => [
    {
      key: 'name',
      label: 'Name (Dealer)',
      value: (dealer) => dealer.name,
      link: toDealer('app.dealer.settings-view'),
    },
    {
      key: 'company',
      label: 'Company Name',
      value: (dealer) => dealer.company_name,
      link: toDealer('app.dealer.settings-view'),
    },
    { key: 'code', label: 'VLW Acct #', value: (dealer) => dealer.dealer_code },
    { key: 'cms', label: 'CMS', value: (dealer) => dealer.cms_account_number },
    way('Customers', toDealer('app.dealer.dashboard')),
    way('Personnel', toDealer('app.dealer.personnel')),
    way('Select', toDealer('app.dealer.search', { criteria: 'Customers', parameter: '' })),
  ],
};

/** A search within one dealer finds only app users. Their rows contain nothing but the customer's id. */
const ownerOf = (user: FoundUser) =>
  user.accessible_type
    ? { type: user.accessible_type, id: user.accessible_id }
    : { type: 'Customer', id: user.customer_id };

/**
 * Which page shows a user depends on the owner. User 12 of customer 2001 leads to
 * 'app.user.viewuser' with customer_id 2001. With any owner type other than 'Customer', the
 * owner's id is taken as a dealer's and the link leads to the personnel page.
 */
function email(user: FoundUser) {
  const { type, id } = ownerOf(user);
  const [to, params] =
    type === 'Customer'
      ? (['app.user.viewuser', { customer_id: id, user_id: user.id }] as const)
      : (['app.dealer.personnel_edit', { dealer_id: id, user_id: user.id }] as const);
  // The right is checked for the page chosen above, so one table can contain both links and plain
  // addresses.
  return mayOpen(to) ? h(StateLink, { to, params } as never, () => user.email) : h('span', user.email);
}

const isAppUser = (user: FoundUser) => ownerOf(user).type === 'Customer';
/**
 * App users and personnel fall under different rights, so this has to be decided for each row and
 * not once for the table.
 */
const mayReset = (user: FoundUser) => (isAppUser(user) ? UserService.canResetAccess() : UserService.canEditPersonnel());

const users: Hits<FoundUser> = {
  async find(dealerId, text, onRows) {
    // Applied to the rows that arrive on the way as well as to the final result. Otherwise hidden
    // users would show up while pages arrive and vanish at the end.
    const seen = (rows: FoundUser[]) => rows.filter(({ hidden }) => !hidden);
    return seen(await SearchDataService.usersSearch(dealerId, text, (rows) => onRows(seen(rows))));
  },
  order: 'email',
  columns() {
    // Left out below while `displayDealerOptions` is set, when the search page calls its results
    // 'App Users'.
    const type: Column<FoundUser> = { key: 'type', label: 'Type', value: (user) => ownerOf(user).type };
    // Added below if the user has at least one of the two rights. `mayReset` then decides which
    // rows get the control, and the others keep an empty cell.
    const reset: Column<FoundUser> = {
      key: 'reset',
      label: '',
      value: () => '',
      cell: (user) => (mayReset(user) ? h(ResetPassword, { user, isCustomer: isAppUser(user) }) : h('span')),
    };
    return [
      { key: 'email', label: 'Email', value: (user) => user.email, cell: email },
      ...(UserService.displayDealerOptions ? [] : [type]),
      { key: 'authority', label: 'Authority', value: ({ role }) => authority_levels(role) },
      {
        key: 'status',
        label: 'Status',
        value: ({ locked_at }) => (locked_at ? 'Locked' : 'Unlocked'),
        cell: ({ locked_at }) => (locked_at ? h(StateMark, { state: 'bad', label: 'Locked' }) : h('span', 'Unlocked')),
      },
      ...(UserService.canResetAccess() || UserService.canEditPersonnel() ? [reset] : []),
    ];
  },
};

/**
 * System 5001 of customer 2001 gives customer_id 2001 and control_system_id 5001. Without a system
 * the result is undefined, so there are no parameters for a link.
 */
const toSystem = (system?: { id: number; customer_id: number }) =>
  system && { customer_id: system.customer_id, control_system_id: system.id };

const systems: Hits<FoundSystem> = {
  find: SearchDataService.systemsSearch,
  order: 'name',
  columns: () => [
    {
      key: 'account',
      label: 'Account',
      // Only the first panel of a system counts, here and in the columns below. Prefix 12 and
      // number 3456 give '12-3456', and an empty list of panels gives undefined.
      value: ({ panels: [panel] }) => panel && [panel.account_prefix, panel.account_number].join('-'),
      link: link('app.control_system', toSystem),
    },
    { key: 'name', label: 'Name', value: (system) => system.name, link: link('app.control_system', toSystem) },
    { key: 'network', label: 'Network/Phone', value: ({ panels: [panel] }) => panel?.comm_address },
    { key: 'serial', label: 'Serial Number', value: ({ panels: [panel] }) => panel?.serial_number },
  ],
};

/**
 * Lets the two columns below be written once for both kinds of devices. They read only what both
 * types of rows have, which is why the casts at their use hold.
 */
type Device = VideoDeviceRow | VendorDeviceRow;
/** A device that belongs to no system has no link. */
const name: Column<Device> = {
  key: 'name',
  label: 'Name',
  value: (device) => device.name,
  link: link('app.control_system', ({ control_system }) => toSystem(control_system)),
};
const systemName: Column<Device> = {
  key: 'system',
  label: 'System Name',
  value: ({ control_system }) => control_system?.name,
};

/**
 * A strength of 0 is treated like a missing one. Otherwise it is a percentage: 65 fills the bar to
 * 0.65, since QLinearProgress expects a share between 0 and 1, and prints '65%'. The bar is hidden
 * from screen readers because the text beside it says the same.
 */
function signal({ wifi_rssi }: VideoDeviceRow) {
  if (!wifi_rssi) return h('span', 'Wireless Not Connected');
  return h('span', { class: 'row no-wrap items-center q-gutter-x-sm' }, [
    h(QLinearProgress, { value: wifi_rssi / 100, size: '8px', style: 'width: 56px', 'aria-hidden': true }),
    h('span', `${wifi_rssi}%`),
  ]);
}

const videoDevices: Hits<VideoDeviceRow> = {
  find: SearchDataService.videoDeviceSearch,
  order: 'name',
  columns: () => [
    name as Column<VideoDeviceRow>,
    { key: 'serial', label: 'MAC / Serial Number', value: (device) => device.serial_number || device.mac_address },
    { key: 'status', label: 'Activation Status', value: ({ status }) => status && titlecase(status) },
    {
      key: 'seen',
      label: 'Last Check In',
      // The unformatted time. The text below starts with the month, so ordering by it would mix up
      // the years.
      value: ({ checked_in_at }) => checked_in_at,
      text: ({ checked_in_at }) => date(checked_in_at, 'MM/dd/yyyy h:mma'),
    },
    systemName as Column<VideoDeviceRow>,
    {
      key: 'signal',
      label: 'Wireless Signal Strength',
      value: ({ wifi_rssi }) => wifi_rssi,
      // Must make the same distinction as `signal`, so that the plain text and the drawn cell
      // agree.
      text: ({ wifi_rssi }) => (wifi_rssi ? `${wifi_rssi}%` : 'Wireless Not Connected'),
      cell: signal,
    },
    {
      key: 'ready',
      label: 'Network Ready',
      value: ({ network_ready }) => network_ready,
      text: ({ network_ready }) => (network_ready ? 'Yes' : 'No'),
      cell: ({ network_ready }) => h(ConvertBool, { value: network_ready, type: 'check' }),
    },
  ],
};

const doorbells: Hits<VendorDeviceRow> = {
  find: SearchDataService.thirdPartyVideoDeviceSearch,
  order: 'name',
  columns: () => [
    name as Column<VendorDeviceRow>,
    { key: 'serial', label: 'Serial Number', value: (device) => device.serial_number },
    systemName as Column<VendorDeviceRow>,
  ],
};

/**
 * The keys must be exactly those of KINDS, with which the search page looks up its entry. The cast
 * goes through `unknown`, so the compiler doesn't notice a missing or misspelled key.
 */
export const HITS = {
  Customers: customers,
  Dealers: dealers,
  Users: users,
  Systems: systems,
  'Video Devices': videoDevices,
  'Velsor Video Doorbell': doorbells,
  // The types of the rows differ, but each table gets only rows of its own kind.
} as unknown as Readonly<Record<Kind, Hits<object>>>;
