import {
  type AccountSummary,
  BillingAPI,
  type CostOrder,
  DealerInvoicesApi,
  type Invoice,
  PaymentsAPI,
} from '@/common/api/billing';
import type { Id } from '@/common/api/odata';
import { type Amount, toCents, toDollars } from '@/common/lib/money';

/** What a dealer owes the maker, in dollars. */
export const BillingService = {
  getAccountSummary: (dealer_code: string): Promise<AccountSummary> =>
    BillingAPI.getAccountSummaryCached({ dealer_code }),
};

export const DealerInvoicesService = {
  /** The newest first. */
  async getInvoices(dealer_id: Id): Promise<Invoice[]> {
    const invoices = await DealerInvoicesApi.getInvoices({ dealer_id });
    return invoices.sort((one, other) => other.InvoiceDate.localeCompare(one.InvoiceDate));
  },
};

/** How a dealer pays. Amounts are cents, unless said otherwise. */
export const PaymentsService = {
  getCustomerAccount: (dealerCode: string) => PaymentsAPI.getCustomerAccount({ dealerCode }),
  getAutoPayment: (dealerCode: string) => PaymentsAPI.getAutoPayment({ dealerCode }),
  updateAutoPayment: (dealerCode: string, enabled: boolean, paymentSourceId: number | null) =>
    PaymentsAPI.updateAutoPayment({ dealerCode, enabled, paymentSourceId }),

  /** Always those of the user's own dealer: the call can't name another one. */
  getScheduledPayments: () => PaymentsAPI.getScheduledPayments(),

  /** What a payment costs with its fee. Both amounts are in dollars here. */
  async getAdjustedCost(dollars: Amount, modifiers: CostOrder['modifiers']): Promise<{ total: number }> {
    const answer = await PaymentsAPI.getAdjustedCost({ amount: toCents(dollars), modifiers });
    return { ...answer, total: toDollars(answer.total) };
  },
  chargeAccount: (payment_source_id: number, amount: number, dealer_id: number, email: string) =>
    PaymentsAPI.chargeAccount({ payment_source_id, amount, dealer_id, description: 'VELSOR WEB PYMNT', email }),
  deletePaymentSource: (dealerCode: string, paymentSourceId: number) =>
    PaymentsAPI.deletePaymentSource({ dealerCode, paymentSourceId }),
};
