import { ask, del, get, type UntypedRecord, post, put, resource } from './resource';

/** A bill of the maker for a dealer. Its documents are found by its number. */
export interface Invoice {
  InvoiceDate: string;
  InvoiceNumber: string;
  HasPdf: boolean;
  /** The lines of the bill as a table, in a zip file. */
  HasZip: boolean;
}

export const DealerInvoicesApi = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/DealerInvoices/:type/:dealer_id/:dealer_code/:invoice_number',
  actions: {
    getInvoices: get<Invoice[]>({ type: 'List' }, { list: true }),
  },
});

/** A price at which a dealer offers monitoring on demand. */
export interface DealerCharge {
  Id: number;
  DealerId: number;
  /** The number of the option. */
  Tier: number;
  Rate: number;
  Enabled: boolean;
}

/** What a dealer owes the maker, in dollars. */
export interface AccountSummary {
  /** The day of the month on which bills are made: 1, 15 or 22. */
  billingCycle: number;
  currentBalance: number;
  currentCharges: number;
  pastDueCharges: number;
  dealerCode: string;
}

export const BillingAPI = resource({
  base: 'billingUrl',
  path: '/api/v1/account/:dealer_code/payment/details',
  actions: {
    getAccountSummaryCached: get<AccountSummary>(),
    getAccountSummaryForced: ask({ dealer_code: '@dealer_code' }),
  },
});

/** A card or a bank account, as the payment processor describes it. */
export interface PaymentSource {
  id: number;
  /** Its id at the processor. */
  remote_id: string;
  name: string;
  /** "checking" and "savings" are bank accounts; a value with an underscore is a card. */
  account_sub_type: string;
  account_number_masked: string;
  /** The card or account was replaced or deleted. */
  is_deactivated: boolean;
}

/** A dealer's account at the payment service. The id is 0 if there is none. */
export interface PaymentCustomer {
  id: number;
  orbipay_id: string | null;
  payment_sources: PaymentSource[];
}

/** A payment that was not processed yet, in cents. */
export interface PendingPayment {
  amount: number;
  created_at: string;
}

/** A one-time payment, in cents and without its fee. */
export interface ChargeOrder {
  payment_source_id: number;
  amount: number;
  dealer_id: number;
  description: string;
  /** The payer's e-mail address. */
  email: string;
}

/** The values that a payment's fee depends on. `past_due` is in cents. */
export interface CostOrder {
  amount: number;
  modifiers: { past_due: number; account_type: string };
}

export interface AutoPayOrder {
  dealerCode: string;
  enabled: boolean;
  paymentSourceId: number | null;
}

export const PaymentsAPI = resource({
  base: 'dealerInvUrl',
  path: '/api/v1/CustomerAccount/DealerCode/:dealerCode',
  actions: {
    getCustomerAccount: get<PaymentCustomer>(),
    updateAutoPayment: put<UntypedRecord, AutoPayOrder>(undefined, {
      url: { base: 'dealerInvUrl', path: '/api/v1/autopay' },
    }),
    chargeAccount: post<UntypedRecord, ChargeOrder>(undefined, {
      url: { base: 'paymentsUrl', path: '/payments/orbipay' },
    }),
    getAutoPayment: get<{ Enabled?: boolean }>(undefined, {
      url: { base: 'dealerInvUrl', path: '/api/v1/autopay/dealer_codes/:dealerCode' },
    }),
    getAdjustedCost: ask<{ total: number }, CostOrder>(undefined, {
      url: { base: 'paymentsUrl', path: '/adjusted_cost' },
    }),
    getScheduledPayments: get<PendingPayment[]>(undefined, {
      list: true,
      url: { base: 'paymentsUrl', path: '/payments/pending' },
    }),
    deletePaymentSource: del(['dealerCode', 'paymentSourceId'], undefined, {
      url: { base: 'dealerInvUrl', path: '/api/v1/Payments/FundingAccount' },
    }),
  },
});

/** A row of the maker's accounting report on automatic payments. */
export interface ScheduledPaymentRow {
  CronDescription: string;
  DealerCode: string;
  AccountName1: string;
  DealerName: string;
  SourceSubType: string;
}

export interface PaymentRow extends Omit<ScheduledPaymentRow, 'CronDescription'> {
  CreatedAt: string;
  Description: string;
  /** Cents. */
  Amount: number;
  /** Why it failed. */
  Error: string | null;
}
