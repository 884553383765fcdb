/*
 * Defines the columns for scheduled payments and for payments made, and turns one payment into
 * labelled texts. Both tables reuse the dealer and method columns, and `facts` feeds
 * `paymentColumns` as well as `factsOf`, so a change to it reaches the table and the details
 * alike.
 */
import type { PaymentRow, ScheduledPaymentRow } from '@/common/api/billing';
import { paymentDescription } from '@/common/filters/business';
import { date } from '@/common/filters/dates';
import { hyphenscoretospaces, titlecase } from '@/common/filters/text';
import { showCents } from '@/common/lib/money';
import { type Column, textOf } from '@/common/widgets/table/columns';
import SpokenIcon from '@/common/widgets/display/spoken-icon.vue';
import { mdiAlertCircle } from '@quasar/extras/mdi-v7';
import { h } from 'vue';

const readable = (text: string | null) => titlecase(hyphenscoretospaces(text));

/**
 * Leaving `CronDescription` out of the row type lets the compiler accept these columns for
 * `PaymentRow` too.
 */
const dealer = [
  { key: 'account', label: 'Account', value: ({ DealerCode }) => DealerCode },
  { key: 'name', label: 'Account Name', value: ({ AccountName1 }) => AccountName1 },
  { key: 'dealer', label: 'Dealer', value: ({ DealerName }) => DealerName },
] satisfies Column<Omit<ScheduledPaymentRow, 'CronDescription'>>[];

const method = {
  key: 'method',
  label: 'Payment Method',
  value: ({ SourceSubType }) => readable(SourceSubType),
} satisfies Column<Pick<PaymentRow, 'SourceSubType'>>;

export const scheduleColumns: Column<ScheduledPaymentRow>[] = [
  { key: 'schedule', label: 'Schedule', value: ({ CronDescription }) => CronDescription },
  ...dealer,
  method,
];

export const errorOf = ({ Error }: PaymentRow) => readable(Error);

/** The columns that the table and the details of a payment share. */
const facts: Column<PaymentRow>[] = [
  {
    key: 'date',
    label: 'Date',
    value: ({ CreatedAt }) => CreatedAt,
    // `value` keeps the raw field, and only `text` is formatted; the amount below does the same.
    text: ({ CreatedAt }) => date(CreatedAt, 'medium'),
  },
  ...dealer,
  { key: 'type', label: 'Payment Type', value: ({ Description }) => paymentDescription(Description) },
  method,
  {
    key: 'amount',
    label: 'Amount',
    value: ({ Amount }) => Amount,
    text: ({ Amount }) => showCents(Amount),
    stays: true,
  },
];

export const paymentColumns: Column<PaymentRow>[] = [
  {
    key: 'error',
    label: 'Error', // for exported files; the table shows only an icon
    head: () => h('span', { class: 'unseen' }, 'Error'),
    value: errorOf,
    // A payment without an error gets an empty span.
    cell: (payment) =>
      h('span', [
        payment.Error && h(SpokenIcon, { name: mdiAlertCircle, label: 'Failed', color: 'negative', size: '18px' }),
      ]),
  },
  ...facts,
];

/**
 * The labels become the keys, such as "Amount:", so two facts with the same label would overwrite
 * each other. The error comes last and only if there is one, since spreading null adds nothing.
 */
export const factsOf = (payment: PaymentRow) => ({
  ...Object.fromEntries(facts.map((fact) => [`${fact.label}:`, textOf(fact, payment)])),
  ...(payment.Error && { 'Error:': errorOf(payment) }),
});
