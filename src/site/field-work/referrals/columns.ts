/*
 * Builds the columns of the referrals table. Most only read a field, while the referrer and the
 * actions draw their own cells. The page passes in isComplete and updateReferral, so the state of
 * a referral is decided there and the columns keep none.
 */
import type { Referral } from '@/common/api/field-work';
import { date } from '@/common/filters/dates';
import { headline } from '@/common/filters/text';
import StateLink from '@/common/router/state-link.vue';
import ActionButton from '@/common/ui/action-button.vue';
import { openDialog } from '@/common/ui/popups';
import type { Column } from '@/common/widgets/table/columns';
import { QBtn } from 'quasar';
import { h } from 'vue';
import { mayOpen } from '../../login/limits';
import ReferralDetails from './referral-details.vue';
import type { useReferrals } from './referrals';
import SourceHead from './source-head.vue';

type Page = Pick<ReturnType<typeof useReferrals>, 'isComplete' | 'updateReferral'>;

const referrer = ({ ReferredByNameOrEmail }: Referral) => headline(ReferredByNameOrEmail);

/** A link to the customer who recommended the dealer. If it was no customer, it was one of the dealer's own people. */
function referrerCell(referral: Referral) {
  // Renamed to the parameter names that the two target pages expect.
  const { DealerId: dealer_id, ReferredByCustomerId: customer_id } = referral;
  const [to, params] = customer_id
    ? (['app.customers.customersummary', { dealer_id, customer_id }] as const)
    : (['app.dealer.personnel', { dealer_id }] as const);
  // A user who may not open the target page sees the same name as plain text.
  return mayOpen(to) ? h(StateLink, { to, params } as never, () => referrer(referral)) : h('span', referrer(referral));
}

export const referralColumns = (page: Page): Column<Referral>[] => [
  {
    key: 'date',
    label: 'Date',
    // The full time stays the value of the column; only the displayed text is shortened to a date.
    value: ({ CreatedAt }) => CreatedAt,
    text: ({ CreatedAt }) => date(CreatedAt, 'shortDate'),
  },
  { key: 'name', label: 'Name', value: ({ ReferredToName }) => headline(ReferredToName) },
  { key: 'email', label: 'Email', value: ({ ReferredToEmail }) => ReferredToEmail },
  { key: 'phone', label: 'Phone', value: ({ ReferredToPhone }) => ReferredToPhone },
  {
    key: 'source',
    label: 'Source',
    // An empty type counts as "App", just like a missing one.
    value: ({ ReferralType }) => ReferralType || 'App',
    head: () => h(SourceHead),
  },
  { key: 'referrer', label: 'Referred By', value: referrer, cell: referrerCell },
  {
    key: 'actions',
    label: '',
    // There is nothing to read here, as the cell consists of buttons.
    value: () => '',
    cell: (referral) =>
      h('span', { class: 'row no-wrap' }, [
        h(QBtn, {
          flat: true,
          padding: 'xs sm',
          color: 'primary',
          label: 'View',
          'aria-label': `View ${referral.ReferredToName}`,
          onClick: () => openDialog(ReferralDetails, { referral }),
        }),
        h(ActionButton, {
          flat: true,
          padding: 'xs sm',
          color: 'primary',
          label: page.isComplete(referral) ? 'Restore' : 'Mark Complete',
          // Both labels run the same call, which gets only the referral and so has to tell the
          // direction from it.
          run: () => page.updateReferral(referral),
        }),
      ]),
  },
];
