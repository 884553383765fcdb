/*
 * Declares the addresses of the style guide, with an abstract parent as the frame and a child
 * state for each page. The children share one component, so only the state tells which page is
 * meant. A new page needs an entry here and one in `PAGES` with the same state.
 */
import { defineStates } from '@/common/router/states';

/**
 * Being a function, it loads the component only when it is called. Later calls get the same
 * module, as imports are cached.
 */
const styleguidePage = () => import('./samples-page.vue');

// The addresses contain the word "styleguide" twice.
export const styleguideStates = defineStates({
  styleguide: {
    url: '/styleguide',
    abstract: true,
    frame: true,
    title: 'Styleguide',
    view: () => import('./styleguide.vue'),
  },
  'styleguide.home': { url: '/styleguide/home', title: 'SG-Home', view: styleguidePage },
  'styleguide.colors': { url: '/styleguide/colors', title: 'SG-Colors', view: styleguidePage },
  'styleguide.typography': { url: '/styleguide/typography', title: 'SG-Typography', view: styleguidePage },
  'styleguide.buttons': { url: '/styleguide/buttons', title: 'SG-Buttons', view: styleguidePage },
  'styleguide.layout': { url: '/styleguide/layout', title: 'SG-Layout', view: styleguidePage },
  'styleguide.forms': { url: '/styleguide/forms', title: 'SG-Forms', view: styleguidePage },
  'styleguide.notification': { url: '/styleguide/notification', title: 'SG-Notification', view: styleguidePage },
  'styleguide.icons': { url: '/styleguide/icons', title: 'SG-Icons', view: styleguidePage },
  'styleguide.components': {
    url: '/styleguide/components',
    title: 'SG-Components',
    view: styleguidePage,
  },
  'styleguide.directives': { url: '/styleguide/directives', title: 'SG-Directives', view: styleguidePage },
  'styleguide.cssUtility': {
    url: '/styleguide/css-utility-classes',
    title: 'SG-CSS Utlity Classes',
    view: styleguidePage,
  },
});
