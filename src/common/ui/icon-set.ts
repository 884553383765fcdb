import {
  mdiAlert,
  mdiAlertCircle,
  mdiArrowDown,
  mdiArrowLeft,
  mdiArrowRight,
  mdiArrowUp,
  mdiCalendarToday,
  mdiCheck,
  mdiCheckCircle,
  mdiChevronDoubleLeft,
  mdiChevronDoubleRight,
  mdiChevronDown,
  mdiChevronLeft,
  mdiChevronRight,
  mdiChevronUp,
  mdiCircle,
  mdiClockOutline,
  mdiCloseCircle,
  mdiExclamation,
  mdiInformation,
  mdiMenuDown,
  mdiPencil,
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
    up: mdiArrowUp,
    right: mdiArrowRight,
    down: mdiArrowDown,
    left: mdiArrowLeft,
    dropdown: mdiMenuDown,
  },
  chevron: {
    left: mdiChevronLeft,
    right: mdiChevronRight,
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
    now: mdiClockOutline,
    today: mdiCalendarToday,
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
  stepper: {
    done: mdiCheck,
    active: mdiPencil,
    error: mdiAlert,
  },
  tabs: {
    left: mdiChevronLeft,
    right: mdiChevronRight,
    up: mdiChevronUp,
    down: mdiChevronDown,
  },
  table: {
    arrowUp: mdiArrowUp,
    warning: mdiAlert,
    firstPage: mdiChevronDoubleLeft,
    prevPage: mdiChevronLeft,
    nextPage: mdiChevronRight,
    lastPage: mdiChevronDoubleRight,
  },
} as unknown as QuasarIconSet;
