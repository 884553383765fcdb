/*
 * Lists the invoices of a dealer and hands out each as a PDF or a zipped CSV. Both routes get
 * their invoices from billed, which resolves the dealer and checks the right for that dealer, so a
 * number is looked up only in that dealer's own account.
 */
import type { Invoice } from '@/common/api/billing';
import { date as dayOf } from '@/common/filters/dates';
import { notFound } from '../core/errors';
import { type Call, routeGroup } from '../access/service';
import { accountOf } from '../world/billing/accounts';
import { toCsvZip, toPdf } from '../world/billing/documents';

const service = routeGroup();
const PATH = '/api/v1/DealerInvoices';

function billed(call: Call) {
  const { world, caller } = call.var;
  const dealer = caller.dealer(call.req.param('dealer'));
  caller.must('canViewDealerInvoices', dealer.id);
  return { dealer, invoices: accountOf(world, dealer.id).invoices };
}

service.get(`${PATH}/List/:dealer`, (call) =>
  call.json(
    billed(call).invoices.map(({ number, date, hasPdf, hasZip }): Invoice => ({
      InvoiceDate: `${dayOf(date, 'yyyy-MM-dd')}T00:00:00`,
      InvoiceNumber: number,
      HasPdf: hasPdf,
      HasZip: hasZip,
    })),
  ),
);

service.get(`${PATH}/Download/:dealer/:number/:form{pdf|zip}`, async (call) => {
  const { dealer, invoices } = billed(call);
  const { number, form } = call.req.param();
  const invoice = invoices.find((one) => one.number === number);
  const isPdf = form === 'pdf';
  // An unknown number and a form that this invoice does not have are both answered with 404,
  // before any document is built.
  if (!invoice || !(isPdf ? invoice.hasPdf : invoice.hasZip)) throw notFound();
  return call.body(isPdf ? await toPdf(dealer, invoice) : toCsvZip(invoice), 200, {
    'Content-Type': `application/${form}`,
    'Content-Disposition': `attachment; filename="${number}.${form}"`,
  });
});

export default service;
