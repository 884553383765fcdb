/*
 * Declares the to-do list and the page of one request, whose default id of -1 makes that page
 * return to the list.
 */
import { defineStates } from '@/common/router/states';

export const workRequestsStates = defineStates({
  'dealer.workRequests': {
    url: '/work-requests',
    title: 'To Do List',
    allow: (me) => me.canViewCustomers(),
    view: () => import('./to-do-list.vue'),
  },
  'dealer.workRequests.modal': {
    url: '/current-request',
    title: 'Detailed Request',
    params: { req_id: -1 },
    view: () => import('./work-request.vue'),
  },
});
