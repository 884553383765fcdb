/*
 * Holds the fixed list of links to reports that open without any questions, as plain data with no
 * logic or requests. The nesting is columns, then sections, then links, and the order in the
 * arrays is the order of the list. Each link names a state of the site, so a misspelt target is a
 * type error.
 */
import type { Params } from '@/common/router/states';
import {
  mdiAccountGroupOutline,
  mdiAccountTieOutline,
  mdiCellphone,
  mdiClipboardTextOutline,
  mdiShieldHomeOutline,
  mdiSignalCellular3,
} from '@quasar/extras/mdi-v7';
import type { SiteState } from '../../shell/menu';

/**
 * Most targets are complete by their state alone; params is for a state that serves several
 * reports, as the one for cameras does.
 */
interface Link {
  readonly label: string;
  readonly to: SiteState;
  readonly params?: Params;
}
/**
 * Everything is readonly because the list is one shared constant: a change made in one place would
 * show up wherever else it is used.
 */
interface Section {
  readonly title: string;
  readonly icon: string;
  readonly links: readonly Link[];
}

/**
 * Three links share one state and differ only in this parameter: cameras('offline') gives that
 * state with report_type "offline". The result is spread next to a label to make a full link.
 * Without "as const" the state's name would widen to string and no longer fit SiteState.
 */
const cameras = (report_type: string) => ({ to: 'app.dealer.camera-status-report', params: { report_type } }) as const;

/** Links to the reports that need no settings, in two columns. */
export const QUICK_REPORTS: readonly (readonly Section[])[] = [
  [
    {
      title: 'App Users',
      icon: mdiCellphone,
      links: [{ label: 'All App Users', to: 'app.dealer.all-app-users' }],
    },
    {
      title: 'Audit',
      icon: mdiClipboardTextOutline,
      links: [
        { label: 'App Users', to: 'app.dealer.app_user_audit' },
        { label: 'Personnel', to: 'app.dealer.personnel_audit' },
        { label: 'System', to: 'app.dealer.systems_audit' },
        { label: 'All Activity', to: 'app.dealer.activity_audit' },
      ],
    },
    {
      title: 'Cellular',
      icon: mdiSignalCellular3,
      links: [{ label: 'Systems With Low Cell Signal', to: 'app.dealer.low-cell-signal-users' }],
    },
    {
      title: 'Customers',
      icon: mdiAccountGroupOutline,
      links: [{ label: 'All Customers & Systems', to: 'app.dealer.customer_list' }],
    },
  ],
  [
    {
      title: "Last Month's Installs By:",
      icon: mdiAccountTieOutline,
      links: [
        { label: 'Salesperson', to: 'app.dealer.installs-by-salespersons' },
        { label: 'Installer', to: 'app.dealer.installs-by-installers' },
        { label: 'Type', to: 'app.dealer.installs-by-type' },
      ],
    },
    {
      title: 'Systems',
      icon: mdiShieldHomeOutline,
      links: [
        { label: 'No App Use Last 30 Days', to: 'app.dealer.systems-without-app-use-for-month' },
        { label: 'Systems Added Today', to: 'app.dealer.system-added-today' },
        { label: 'All Cameras', ...cameras('all') },
        { label: 'Cameras Not Online', ...cameras('offline') },
        { label: 'Cameras Online', ...cameras('online') },
        { label: 'Systems Without Apps Enabled', to: 'app.dealer.systems-without-apps' },
        { label: 'Systems With Arm Only App', to: 'app.dealer.systems-with-arming-app' },
      ],
    },
  ],
];
