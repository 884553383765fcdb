/*
 * Ties separate pages to their addresses and titles: the password change, video verification, the
 * error pages and the server status. Each view comes from a dynamic import, so that its code can
 * be loaded apart from this table.
 */
import { defineStates } from '@/common/router/states';

export const pagesStates = defineStates({
  'app.dealer.password_change': {
    url: '/password_change',
    title: 'Change Password',
    view: () => import('./password-change.vue'),
  },
  'page.video': {
    url: '/video/:control_system_id',
    title: 'Video Verification',
    view: () => import('../video/verification/video-verification.vue'),
  },
  'page.vvhold': {
    url: '/vvhold',
    title: 'Video Verification User Logged In',
    view: () => import('./vv-hold.vue'),
  },
  'page.404': {
    url: '/404',
    title: "The page you were looking for doesn't exist (404)",
    view: () => import('./404.vue'),
  },
  'page.403': { url: '/403', title: 'Access Forbidden (403)', view: () => import('./403.vue') },
  'page.serverStatus': {
    url: '/ServerStatus',
    title: 'Velsor Server Status',
    view: () => import('./server-status.vue'),
  },
});
