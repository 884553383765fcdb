/** What most users need right after the sign-in page. */
export const preloaded = [
  () => import('@/common/customers/dealer-service'),
  () => import('@/common/session/server-status'),
  () => import('../resolves'),
  () => import('../shell/frame.vue'),
  () => import('../dashboard/dashboard.vue'),
];
