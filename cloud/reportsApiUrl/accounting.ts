/*
 * Answers two lists for accounting: the payments, and the dealers who pay automatically. Each
 * route checks the right first, then turns what the world holds into rows that start with the
 * names of the dealer. Both leave the paging to the same helper, with 100 rows to a page.
 */
import type { PaymentRow, ScheduledPaymentRow } from '@/common/api/billing';
import { type Call, routeGroup } from '../access/service';
import { answerList } from '../core/odata/answer';
import type { World } from '../core/world';
import { accountOf } from '../world/billing/accounts';
import { type StoredPayment, pastPayments, payDay, payments } from '../world/billing/payments';
import { dealers } from '../world/dealers/dealers';

const service = routeGroup();

/**
 * A dealer who isn't found gets empty names instead of an error, so the payment keeps its row.
 * Without a company name, the dealer's own name stands in for it.
 */
function nameOf(world: World, id: number) {
  const { name = '', company_name, dealer_code } = world.of(dealers).get(id) ?? {};
  return { DealerCode: dealer_code ?? '', AccountName1: company_name ?? name, DealerName: name };
}

const answer = (call: Call, rows: object[]) =>
  call.json(answerList(rows, { url: call.req.url, now: call.var.world.clock.now(), pageSize: 100 }));

service.get('/api/v1/AccountingReports.GetPayments()', (call) => {
  const { world, caller } = call.var;
  caller.must('canViewAccountingReports');
  const toRow = ({ at, dealer_id, cents, kind, description, error }: StoredPayment): PaymentRow => ({
    ...nameOf(world, dealer_id),
    CreatedAt: new Date(at).toISOString(),
    Description: description,
    SourceSubType: kind,
    Amount: cents,
    Error: error,
  });
  // Both stores are joined before paging, so a page can hold rows of either.
  return answer(call, [...world.of(pastPayments), ...world.of(payments)].map(toRow));
});

/** The dealers who pay automatically, and when. */
service.get('/api/v1/AccountingReports.GetScheduledPayments()', (call) => {
  const { world, caller } = call.var;
  caller.must('canViewAccountingReports');
  const rows = [...world.of(dealers)].flatMap(({ id }): ScheduledPaymentRow[] => {
    const account = accountOf(world, id);
    if (!account.autoPay) return [];
    const { source } = account.autoPay;
    // One row for each dealer with automatic payment, none for the others. A pay day of 5 reads
    // "on day 5 of the month".
    return [
      {
        ...nameOf(world, id),
        CronDescription: `At 12:00 AM, on day ${payDay(account, source)} of the month`,
        SourceSubType: source.account_sub_type,
      },
    ];
  });
  return answer(call, rows);
});

export default service;
