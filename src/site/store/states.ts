/*
 * Declares the dashboard of the store and the pages to view or edit the settings of its two
 * channels. The four settings pages load the same component, and `useStoreSettings` tells from the
 * name of the state which channel is meant and whether it is only viewed. So these names can't be
 * changed here alone. The edit addresses also take `stripe_success`, which marks the return from
 * the payment service.
 */
import { defineStates } from '@/common/router/states';
import { feature } from '../contexts';

// Everybody who may see the orders may view these settings. The page itself checks who may change them.
const company_store = {
  resolve: feature('canViewOrderDetails', 'enabledCompanyStore'),
  view: () => import('./settings/store-settings.vue'),
};
/**
 * The later `resolve` replaces the spread one, so only the condition differs.
 */
const sales_app = { ...company_store, resolve: feature('canViewOrderDetails', 'enabledSalesApp') };

export const storeStates = defineStates({
  'app.dealer.store_dashboard': {
    url: '/store-dashboard',
    title: 'Company Store Dashboard',
    resolve: feature('canViewOrderDetails', 'notParentDealerNotOnSelf'),
    view: () => import('./orders/orders.vue'),
  },
  'app.dealer.store_view': {
    url: '/store',
    title: 'Company Store - View',
    allow: (me) => !me.isParentDealerLogin(),
    ...company_store,
  },
  'app.dealer.store_edit': {
    url: '/store/edit?stripe_success',
    under: 'app.dealer.store_view',
    title: 'Company Store - Edit',
    allow: (me) => !me.isParentDealerLogin(),
    ...company_store,
  },
  'app.dealer.salesapp_view': {
    url: '/salesapp',
    title: 'Sales App - View',
    allow: (me) => !me.isParentDealerLogin(),
    ...sales_app,
  },
  'app.dealer.salesapp_edit': {
    url: '/salesapp/edit?stripe_success',
    under: 'app.dealer.salesapp_view',
    title: 'Sales App - Edit',
    allow: (me) => !me.isParentDealerLogin(),
    ...sales_app,
  },
});
