import {
  mdiAlertCircle,
  mdiAlertOctagon,
  mdiCheckCircle,
  mdiChevronDown,
  mdiChevronLeft,
  mdiChevronRight,
  mdiChevronUp,
  mdiCircle,
  mdiCloseCircle,
  mdiInformation,
  mdiMenuDown,
  mdiRefresh,
} from '@quasar/extras/mdi-v7';
import type { QuasarIconSet } from 'quasar';

/** The icons that Quasar's widgets need. Icons of widgets that are not used here are left out. */
export const iconSet = {
  type: {
    positive: mdiCheckCircle,
    negative: mdiAlertOctagon,
    info: mdiInformation,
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
    navigationIcon: mdiCircle,
  },
  chip: {
    remove: mdiCloseCircle,
  },
  datetime: {
    arrowLeft: mdiChevronLeft,
    arrowRight: mdiChevronRight,
  },
  expansionItem: {
    icon: mdiChevronDown,
  },
  field: {
    clear: mdiCloseCircle,
    error: mdiAlertCircle,
  },
  pagination: {
    prev: mdiChevronLeft,
    next: mdiChevronRight,
  },
  tabs: {
    left: mdiChevronLeft,
    right: mdiChevronRight,
    up: mdiChevronUp,
    down: mdiChevronDown,
  },
} as unknown as QuasarIconSet;
