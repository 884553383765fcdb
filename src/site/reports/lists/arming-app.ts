/*
 * Reuses the report on systems without apps, replacing just title and loader, so its rows need the
 * same fields.
 */
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import withoutApps from './without-apps';

export default {
  ...withoutApps,
  title: 'Systems With Arm Only App',
  load: DashboardDataService.getSystemsWithArmingApp,
};
