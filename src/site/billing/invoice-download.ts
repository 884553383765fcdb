import type { Invoice } from '@/common/api/billing';
import { send } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { openDialog } from '@/common/ui/popups';
import { exportFile } from 'quasar';
import { reactive, shallowRef, watch } from 'vue';
import AutoPayDialog from './auto-pay-dialog.vue';
import { accountFor, type BillingAccount } from './billing-account';
import PaymentDialog from './payment-dialog.vue';
import PaymentMethods from './payment-methods.vue';

async function download({ InvoiceNumber }: Invoice, form: 'pdf' | 'zip'): Promise<void> {
  const url = `${PROPS.dealerApiUrl}/api/v1/DealerInvoices/Download/${UserService.dealer_id}/${InvoiceNumber}/${form}`;
  try {
    exportFile(`${InvoiceNumber}.${form}`, await send<Blob>({ url, as: 'blob' }));
  } catch (json) {
    alerts.push({ type: 'error', text: 'The invoice could not be downloaded.', json });
  }
}
export const downloadPdf = (invoice: Invoice) => download(invoice, 'pdf');
export const downloadXlsx = (invoice: Invoice) => download(invoice, 'zip');

/** What the dealer owes, and the ways to pay it. Others than those who pay would be refused: they get no account. */
export function useInvoiceDownload() {
  const billingAccount = shallowRef<BillingAccount>();

  function init(dealerCode?: string | null): void {
    if (!dealerCode || !UserService.canMakeDealerPayments()) return;
    const dealerId = Number(UserService.dealer_id);
    const account = accountFor(dealerId);
    billingAccount.value = account;
    if (!account.isCharging) account.get(dealerCode, dealerId).catch(log.error);
  }
  watch(() => UserService.dealerInfo?.dealer_code, init, { immediate: true });

  const open = (dialog: object) => openDialog<'pay'>(dialog, { account: billingAccount.value });
  const makePayment = () => open(PaymentDialog);
  return reactive({
    billingAccount,
    makePayment,
    managePaymentOptions: () => open(PaymentMethods),
    async manageAutoPay(): Promise<void> {
      if ((await open(AutoPayDialog)) === 'pay') await makePayment();
    },
  });
}
