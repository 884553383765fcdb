import { defineStates } from '@/common/router/states';

export const storeStates = defineStates({
  'app.dealer.store_dashboard': { url: '/store-dashboard', title: 'Company Store Dashboard' },
  'app.dealer.store_view': { url: '/store', title: 'Company Store - View' },
  'app.dealer.store_edit': { url: '/store/edit?stripe_success', title: 'Company Store - Edit' },
  'app.dealer.salesapp_view': { url: '/salesapp', title: 'Sales App - View' },
  'app.dealer.salesapp_edit': { url: '/salesapp/edit?stripe_success', title: 'Sales App - Edit' },
});
