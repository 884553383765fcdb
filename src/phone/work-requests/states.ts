import { defineStates } from '@/common/router/states';

export const workRequestsStates = defineStates({
  'dealer.workRequests': { url: '/work-requests', title: 'Work Requests' },
  'dealer.workRequests.modal': { url: '/current-request', title: 'Work Request', params: { req_id: -1 } },
});
