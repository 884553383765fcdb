import type { DealerCharge } from './billing';
import { del, get, type Open, post, put, resource } from './resource';

export const OnDemandTierAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/pod/:action/:type/:dealer_id/:id/:new',
  actions: {
    showOnDemandPricing: get<Open[]>({ action: 'DealerCharges', type: 'dealer' }, { list: true }),
    createOnDemandPricingTier: post({ action: 'DealerCharges' }),
    updateOnDemandPricingTier: put({ action: 'DealerCharges', id: '@id' }),
    showCommunicationOptions: get({ action: 'DealerODDefault', type: 'dealer' }),
    updateCommunicationOptions: put({ action: 'DealerODDefault', id: '@id' }),
    newDealerCharge: get({ action: 'DealerCharges', type: 'dealer', new: 'new' }),
  },
});

/** Whether a panel may be monitored on demand, at which price, and who is told. */
export interface PanelOnDemand {
  /** Given by the cloud. */
  Id?: number;
  PanelId: number;
  DealerId: number;
  DealerChargesId: number;
  CanPOD: boolean;
  CustomerEmail: string | null;
  /** Of its communication, as JSON text: kept as it is. */
  Settings?: string | null;
  DealerCharges?: DealerCharge;
}

export const PanelOD = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/pod/PanelOD/:panel/:id',
  actions: {
    get: get<PanelOnDemand>({ panel: 'panel' }),
    update: put<PanelOnDemand, PanelOnDemand>(),
    save: post<PanelOnDemand, PanelOnDemand>(),
  },
});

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
