/** What opens behind the sign-in screen. */
export const behind = [
  () => import('@/common/customers/dealer-service'),
  () => import('@/common/session/server-status'),
  () => import('../resolves'),
  () => import('../home/dealer-home.vue'),
  () => import('../shell/side-menu.vue'),
];
