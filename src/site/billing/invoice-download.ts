import type { Invoice } from '@/common/api/billing';
import { send } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { named } from '@/common/ui/failures';
import { openDialog } from '@/common/ui/popups';
import { exportFile } from 'quasar';
import AutoPayDialog from './auto-pay-dialog.vue';
import { accountFor, type BillingAccount } from './billing-account';
import { DealerInvoicesService } from './billing-services';
import PaymentDialog from './payment-dialog.vue';
import PaymentMethods from './payment-methods.vue';

/** Reads the dealer's account again. Undefined for users who may not pay, as the cloud would refuse them. */
function openAccount(dealerId: number): BillingAccount | undefined {
  const dealerCode = UserService.dealerInfo?.dealer_code;
  if (!dealerCode || !UserService.canMakeDealerPayments()) return undefined;
  const account = accountFor(dealerId);
  if (!account.isCharging) account.get(dealerCode, dealerId).catch(log.error);
  return account;
}

/** The dealer's invoices, its account with the maker, and the dialogs to pay. */
export function useInvoiceDownload() {
  const dealerId = UserService.dealer_id!;
  const billingAccount = openAccount(dealerId);

  async function download({ InvoiceNumber }: Invoice, form: 'pdf' | 'zip'): Promise<void> {
    const url = `${PROPS.dealerApiUrl}/api/v1/DealerInvoices/Download/${dealerId}/${InvoiceNumber}/${form}`;
    const file = await named('The invoice could not be downloaded.', send<Blob>({ url, as: 'blob' }));
    exportFile(`${InvoiceNumber}.${form}`, file);
  }

  const about = { account: billingAccount };
  /**
   * The typed amount is kept for this balance only: if the balance has changed, the amount may have been paid already.
   */
  const makePayment = dialogWithDraft(
    () => `payment at ${billingAccount?.currentBalance}`,
    (open) => open<'pay'>(PaymentDialog, about),
    () => (billingAccount?.canBePaid() ? [undefined] : []),
  );

  return {
    billingAccount,
    getInvoices: () => DealerInvoicesService.getInvoices(dealerId),
    downloadPdf: (invoice: Invoice) => download(invoice, 'pdf'),
    downloadXlsx: (invoice: Invoice) => download(invoice, 'zip'),
    makePayment,
    managePaymentOptions: () => openDialog<'pay'>(PaymentMethods, about),
    async manageAutoPay(): Promise<void> {
      if ((await openDialog<'pay'>(AutoPayDialog, about)) === 'pay') await makePayment();
    },
  };
}
