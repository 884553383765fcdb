/** The code of the screens after the sign-in. It is loaded while the user types. */
export const preloaded = [
  () => import('@/common/customers/dealer-service'),
  () => import('@/common/session/server-status'),
  () => import('../resolves'),
  () => import('../home/dealer-home.vue'),
  () => import('../shell/side-menu.vue'),
];
