import { defineStates } from '@/common/router/states';
import { viewed, updates } from '../contexts';

export const updatesStates = defineStates({
  'app.dealer.remote_update_dealer_dashboard': {
    url: '/remote_update_dealer_dashboard/:data_amount',
    title: 'Remote Update Dashboard',
    params: { data_amount: '' },
    resolve: updates,
  },
  'app.dealer.znlplus_special_update': {
    url: '/znlplus_special_update',
    title: 'Remote Update Dashboard',
    resolve: updates,
  },
  'app.dealer.bulk_remote_update': { url: '/bulk_remote_update', title: 'Bulk Remote Update' },
  'app.control_system.remote_update': { url: '/remote_update', title: 'Remote Update', resolve: viewed },
});
