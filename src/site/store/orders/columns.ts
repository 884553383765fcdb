/*
 * Defines the columns of the order table, from the order number to the button that opens the
 * details. Each column takes its raw value from the order, and some add a formatted text or a cell
 * of their own. `day` and `dollars` supply these parts for dates and amounts, and are spread into
 * the column. `isWaiting` decides which orders get a mark beside their status.
 */
import type { StoreOrder } from '@/common/api/store-orders';
import { store_dash_order_type } from '@/common/filters/business';
import { date } from '@/common/filters/dates';
import { titlecase } from '@/common/filters/text';
import { showDollars } from '@/common/lib/money';
import { UserService } from '@/common/session/user-service';
import type { Column } from '@/common/widgets/table/columns';
import ConvertBool from '@/common/widgets/display/convert-bool.vue';
import StateMark from '@/common/widgets/state-mark.vue';
import { QBtn } from 'quasar';
import { h } from 'vue';
import { isWaiting } from './orders';

/** The buyer of the order, last name first. */
export const buyerOf = ({ billing_address: { business_name, last_name, first_name } }: StoreOrder): string =>
  [business_name, last_name, first_name].filter(Boolean).join(' ');

/**
 * Keeps the date as the order has it in `value`, and formats it only for `text`.
 */
const day = (value: (order: StoreOrder) => string | null | undefined) => ({
  value,
  text: (order: StoreOrder) => date(value(order)),
});
/**
 * An amount of null gives an empty text, so that it doesn't look like a sum of zero. A real 0
 * still goes through `showDollars`. The cell shows the same text, aligned to the right.
 */
const dollars = (value: (order: StoreOrder) => number | null) => {
  const text = (order: StoreOrder) => (value(order) === null ? '' : showDollars(value(order)));
  return { value, text, cell: (order: StoreOrder) => h('span', { class: 'block text-right' }, text(order)) };
};

export const orderColumns = (open: (order: StoreOrder) => unknown): Column<StoreOrder>[] => [
  { key: 'id', label: 'Order #', value: ({ id }) => id, text: ({ id }) => String(id) },
  { key: 'type', label: 'Order Type', value: ({ application }) => store_dash_order_type(application), hidden: true },
  { key: 'serial', label: 'Serial #', value: ({ shipment_info }) => shipment_info?.SerialNumber || '-' },
  {
    key: 'customer',
    label: 'Customer Name',
    value: buyerOf,
    link: {
      to: 'app.control_system',
      // The link needs both ids. If there is no shipment info, or just one of the ids, the result
      // is undefined rather than half of the parameters.
      params: ({ shipment_info: sent }) =>
        sent?.CustomerId && sent.ControlSystemId
          ? { customer_id: sent.CustomerId, control_system_id: sent.ControlSystemId }
          : undefined,
      // A function, so the right is checked when it is called and not when the columns are built.
      right: () => UserService.canViewSystems(),
    },
  },
  { key: 'ordered', label: 'Order Date', ...day(({ created_at }) => created_at) },
  { key: 'updated', label: 'Last Updated', ...day(({ updated_at }) => updated_at), hidden: true },
  { key: 'shipped', label: 'Shipped', ...day(({ shipment_info }) => shipment_info?.OrderCreatedAt), hidden: true },
  { key: 'online', label: 'Online At', ...day(({ system_online_at }) => system_online_at), hidden: true },
  {
    key: 'status',
    label: 'Status',
    value: ({ status }) => titlecase(status),
    // An unapproved order from a sales app gets plain text, because `isWaiting` also asks for the
    // application "diy".
    cell: (order) =>
      isWaiting(order)
        ? h(StateMark, { state: 'waiting', label: titlecase(order.status) })
        : h('span', titlecase(order.status)),
  },
  {
    key: 'location',
    label: 'Location',
    value: ({ system_location_type }) => titlecase(system_location_type),
    hidden: true,
  },
  { key: 'total', label: 'Total', ...dollars(({ total }) => total) },
  { key: 'tax', label: 'Sales Tax', ...dollars(({ sales_tax }) => sales_tax), hidden: true },
  { key: 'tracking', label: 'Tracking #', value: ({ tracking_code }) => tracking_code },
  {
    key: 'toDealer',
    label: 'Ship To Dealer',
    // Gives the column words to go with the check mark, which has no text of its own.
    value: ({ ship_to_dealer }) => (ship_to_dealer ? 'Yes' : ''),
    // The comparison turns a missing value into false before it reaches `ConvertBool`.
    cell: ({ ship_to_dealer }) =>
      h('span', { class: 'block text-center' }, [h(ConvertBool, { value: ship_to_dealer === true, type: 'check' })]),
    hidden: true,
  },
  {
    key: 'details',
    label: '',
    value: () => '',
    // The arrow function passes the order to `open` instead of the click event.
    cell: (order) => h(QBtn, { flat: true, color: 'primary', label: 'Order Details', onClick: () => open(order) }),
  },
];
