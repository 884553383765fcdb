import { del, get, type Open, post, put, resource } from './resource';

export const DealerInvoicesApi = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/DealerInvoices/:type/:dealer_id/:dealer_code/:invoice_number',
  actions: {
    getInvoices: get<Open[]>(undefined, { list: true }),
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

export const DealerCharges = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/pod/DealerCharges/:dealer/:id',
  actions: {
    query: get<DealerCharge[]>({ dealer: 'dealer' }, { list: true }),
  },
});

export const BillingAPI = resource({
  base: 'billingUrl',
  path: '/api/v1/account/:dealer_code/payment/details',
  actions: {
    getAccountSummaryCached: get(),
    getAccountSummaryForced: post({ dealer_code: '@dealer_code' }),
  },
});

export const PaymentsAPI = resource({
  base: 'dealerInvUrl',
  path: '/api/v1/CustomerAccount/DealerCode/:dealerCode',
  actions: {
    getCustomerAccount: get(),
    updateAutoPayment: put(undefined, { url: { base: 'dealerInvUrl', path: '/api/v1/autopay' } }),
    chargeAccount: post(undefined, { url: { base: 'paymentsUrl', path: '/payments/orbipay' } }),
    getAutoPayment: get(undefined, { url: { base: 'dealerInvUrl', path: '/api/v1/autopay/dealer_codes/:dealerCode' } }),
    getAdjustedCost: post(undefined, { url: { base: 'paymentsUrl', path: '/adjusted_cost' } }),
    getScheduledPayments: get<Open[]>(undefined, {
      list: true,
      url: { base: 'paymentsUrl', path: '/payments/pending' },
    }),
    deletePaymentSource: del(undefined, { url: { base: 'dealerInvUrl', path: '/api/v1/Payments/FundingAccount' } }),
  },
});
