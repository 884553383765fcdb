import { tabStore } from '@/common/device/tab-store';
import { CustomReport } from '@/common/reports/custom-report';
import { states } from '@/common/router/current';

const STORAGE_KEY = 'thisCustomReport';
const VIEWER = 'app.dealer.custom_report_view';

/**
 * Runs a report in a new tab. The browser gives that tab a copy of this one's storage, with the session and the report.
 * Must be called directly in a click, or the browser refuses to open the tab.
 */
export function openReportViewer(report: CustomReport): void {
  tabStore.set(STORAGE_KEY, JSON.stringify(report));
  if (open(states.href(VIEWER), '_blank')) tabStore.set(STORAGE_KEY, '');
  else void states.go(VIEWER);
}

/** The report of this tab, also after a reload. */
export function keptReport(): CustomReport | undefined {
  const kept = tabStore.get(STORAGE_KEY);
  return kept ? new CustomReport(JSON.parse(kept)) : undefined;
}
