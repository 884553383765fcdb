/*
 * Lists the systems whose modems have to be replaced, in the columns of the report on low signals.
 */
import type { Id } from '@/common/api/odata';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { DealerModemService } from '@/common/reports/dealer-modem-service';
import lowCellSignal from './low-cell-signal';

export default {
  ...lowCellSignal,
  title: 'Not LTE',
  // Works in two steps: the modems yield the ids of their systems, and these ids select the rows.
  // Modems without a system are dropped.
  async load(dealerId: Id) {
    const modems = await DealerModemService.getModemsToReplace(dealerId);
    return DashboardDataService.getPanelsWithSignal(
      dealerId,
      modems.flatMap(({ ControlSystemId }) => ControlSystemId ?? []),
    );
  },
};
