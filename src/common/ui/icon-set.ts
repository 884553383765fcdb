import {
  mdiAlert,
  mdiAlertCircle,
  mdiCheck,
  mdiCheckCircle,
  mdiChevronDoubleLeft,
  mdiChevronDoubleRight,
  mdiChevronDown,
  mdiChevronLeft,
  mdiChevronRight,
  mdiChevronUp,
  mdiCircle,
  mdiCloseCircle,
  mdiExclamation,
  mdiInformation,
  mdiMenuDown,
  mdiRefresh,
} from '@quasar/extras/mdi-v7';
import type { QuasarIconSet } from 'quasar';

/** The icons that Quasar's widgets need. Icons of widgets that are not used here are left out. */
export const iconSet = {
  name: 'fieldkit',
  type: {
    positive: mdiCheckCircle,
    negative: mdiAlert,
    info: mdiInformation,
    warning: mdiExclamation,
  },
  arrow: {
    dropdown: mdiMenuDown,
  },
  pullToRefresh: {
    icon: mdiRefresh,
  },
  carousel: {
    left: mdiChevronLeft,
    right: mdiChevronRight,
    up: mdiChevronUp,
    down: mdiChevronDown,
    navigationIcon: mdiCircle,
  },
  chip: {
    remove: mdiCloseCircle,
    selected: mdiCheck,
  },
  datetime: {
    arrowLeft: mdiChevronLeft,
    arrowRight: mdiChevronRight,
  },
  expansionItem: {
    icon: mdiChevronDown,
    denseIcon: mdiMenuDown,
  },
  field: {
    clear: mdiCloseCircle,
    error: mdiAlertCircle,
  },
  pagination: {
    first: mdiChevronDoubleLeft,
    prev: mdiChevronLeft,
    next: mdiChevronRight,
    last: mdiChevronDoubleRight,
  },
  tabs: {
    left: mdiChevronLeft,
    right: mdiChevronRight,
    up: mdiChevronUp,
    down: mdiChevronDown,
  },
} as unknown as QuasarIconSet;
