import { del, get, type Open, post, put, resource } from './resource';

export const CompanyStoreAPI = resource({
  base: 'companyStoreApiUrl',
  path: '/api/v1/dealers/:dealer_id/:url_suffix/:item_id/:url_suffix_2',
  actions: {
    showDealer: get(),
    updateDealer: put({ dealer_id: '@dealer_id' }),
    showDealerItems: get({ url_suffix: 'items' }),
    updateItem: put({ dealer_id: '@dealer_id', url_suffix: 'items' }),
    createContract: post({ dealer_id: '@dealer_id', url_suffix: 'monitoring_contracts' }),
    indexContracts: get({ url_suffix: 'monitoring_contracts', all: true }),
    showContract: get({ url_suffix: 'monitoring_contracts' }),
    updateContract: put({ dealer_id: '@dealer_id', url_suffix: 'monitoring_contracts', item_id: '@item_id' }),
    createAgreement: post({
      dealer_id: '@dealer_id',
      url_suffix: 'monitoring_contracts',
      item_id: '@item_id',
      url_suffix_2: 'contract',
    }),
    showAgreement: get({ url_suffix: 'monitoring_contracts', url_suffix_2: 'contract' }),
    createInstallCenter: post({ dealer_id: '@dealer_id', url_suffix: 'installation_centers' }),
    destroyInstallCenter: del({ url_suffix: 'installation_centers' }),
    indexInstallCenters: get({ url_suffix: 'installation_centers' }),
    showInstallCenter: get({ url_suffix: 'installation_centers' }),
    updateInstallCenter: put({ dealer_id: '@dealer_id', url_suffix: 'installation_centers', item_id: '@item_id' }),
    showSalesAppItems: get({ url_suffix: 'sales_app_items' }),
    updateSalesAppItems: put({ dealer_id: '@dealer_id', url_suffix: 'sales_app_items' }),
    createCustomItem: post({ dealer_id: '@dealer_id', url_suffix: 'custom_items' }),
    indexCustomItems: get({ url_suffix: 'custom_items' }),
    updateCustomItem: put({ dealer_id: '@dealer_id', url_suffix: 'custom_items', item_id: '@item_id' }),
    deleteCustomItem: del({ url_suffix: 'custom_items' }),
    createSalesAppContract: post({ dealer_id: '@dealer_id', url_suffix: 'sales_app_monitoring_contracts' }),
    indexSalesAppContracts: get({ url_suffix: 'sales_app_monitoring_contracts' }),
    showSalesAppContract: get({ url_suffix: 'sales_app_monitoring_contracts' }),
    updateSalesAppContract: put({
      dealer_id: '@dealer_id',
      url_suffix: 'sales_app_monitoring_contracts',
      item_id: '@item_id',
    }),
  },
});

export const StoreOrdersAPI = resource({
  base: 'companyStoreApiUrl',
  path: '/api/v1/dealers/:dealer_id/orders/:order_id/:action',
  actions: {
    indexOrders: get(),
    getOrder: get(),
    approveOrder: put({ dealer_id: '@dealer_id', order_id: '@order_id', action: 'approve' }),
    declineOrder: put({ dealer_id: '@dealer_id', order_id: '@order_id', action: 'decline' }),
    getSalesStatistics: get({ action: 'sales_statistics' }),
  },
});

export const PaymentServiceAPI = resource({
  base: 'paymentServiceApiUrl',
  path: '/api/v1/dealers/:dealer_id',
  actions: {
    show: get(),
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

export const PulseApi = resource({
  base: 'pulseApiUrl',
  path: '/pulse/pulse.json',
  actions: {
    getServerStatus: get<Record<string, { outage?: boolean; client_message?: string }>>(undefined, { timeout: 250 }),
  },
});

export const ControlSystemImagesAPI = resource({
  base: 'imageApiUrl',
  path: '/api/v1/ControlSystems/:ControlSystemId/:route',
  actions: {
    getUrls: get<string[]>(undefined, { list: true }),
    create: post(),
    destroy: del(),
  },
});
