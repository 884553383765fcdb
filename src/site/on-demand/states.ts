import { defineStates } from '@/common/router/states';

export const onDemandStates = defineStates({
  'app.dealer.ondemand_settings_view': { url: '/monitoring/ondemand', title: 'On-Demand Settings' },
  'app.dealer.ondemand_settings_edit': {
    url: '/monitoring/ondemand/edit?stripe_success',
    title: 'On-Demand Settings - Edit',
  },
});
