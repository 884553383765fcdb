/** What opens behind the sign-in page, for most. */
export const behind = [
  () => import('@/common/customers/dealer-service'),
  () => import('@/common/session/server-status'),
  () => import('../resolves'),
  () => import('../shell/frame.vue'),
  () => import('../dashboard/dashboard.vue'),
];
