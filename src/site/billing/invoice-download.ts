import type { Invoice } from '@/common/api/billing';
import { send } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import { dialogWithDraft } from '@/common/ui/leaving';
import { openDialog } from '@/common/ui/popups';
import { exportFile } from 'quasar';
import AutoPayDialog from './auto-pay-dialog.vue';
import { accountFor, type BillingAccount } from './billing-account';
import { DealerInvoicesService } from './billing-services';
import PaymentDialog from './payment-dialog.vue';
import PaymentMethods from './payment-methods.vue';

/** The dealer's account, read anew. Others than those who pay would be refused: they get none. */
function openAccount(dealerId: number): BillingAccount | undefined {
  const dealerCode = UserService.dealerInfo?.dealer_code;
  if (!dealerCode || !UserService.canMakeDealerPayments()) return undefined;
  const account = accountFor(dealerId);
  if (!account.isCharging) account.get(dealerCode, dealerId).catch(log.error);
  return account;
}

/** What the dealer owes, and the ways to pay it. */
export function useInvoiceDownload() {
  const dealerId = UserService.dealer_id!;
  const billingAccount = openAccount(dealerId);

  async function download({ InvoiceNumber }: Invoice, form: 'pdf' | 'zip'): Promise<void> {
    const url = `${PROPS.dealerApiUrl}/api/v1/DealerInvoices/Download/${dealerId}/${InvoiceNumber}/${form}`;
    const file = await named('The invoice could not be downloaded.', send<Blob>({ url, as: 'blob' }));
    exportFile(`${InvoiceNumber}.${form}`, file);
  }

  const open = (dialog: object, draftKey?: string) =>
    openDialog<'pay'>(dialog, { account: billingAccount, ...(draftKey && { draftKey }) });
  /** An amount is meant for the balance that it was typed at: what was paid after all is not offered again. */
  const makePayment = dialogWithDraft(
    () => `payment at ${billingAccount?.currentBalance}`,
    (draftKey) => open(PaymentDialog, draftKey),
    () => (billingAccount?.canBePaid() ? [undefined] : []),
  );

  return {
    billingAccount,
    getInvoices: () => DealerInvoicesService.getInvoices(dealerId),
    downloadPdf: (invoice: Invoice) => download(invoice, 'pdf'),
    downloadXlsx: (invoice: Invoice) => download(invoice, 'zip'),
    makePayment,
    managePaymentOptions: () => open(PaymentMethods),
    async manageAutoPay(): Promise<void> {
      if ((await open(AutoPayDialog)) === 'pay') await makePayment();
    },
  };
}
