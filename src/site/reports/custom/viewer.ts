import { tabStore } from '@/common/device/tab-store';
import { CustomReport } from '@/common/reports/custom-report';
import { states } from '@/common/router/current';

const KEPT = 'thisCustomReport';
const VIEWER = 'app.dealer.custom_report_view';

/**
 * Runs a report in a tab of its own. That begins with a copy of what this tab keeps, the session and the report among
 * it, and has its own from then on. To be called in the click itself, or the browser opens nothing.
 */
export function openReportViewer(report: CustomReport): void {
  tabStore.set(KEPT, JSON.stringify(report));
  if (open(states.href(VIEWER), '_blank')) tabStore.set(KEPT, '');
  else void states.go(VIEWER);
}

/** The report of this tab, also after a reload. */
export function keptReport(): CustomReport | undefined {
  const kept = tabStore.get(KEPT);
  return kept ? new CustomReport(JSON.parse(kept)) : undefined;
}
