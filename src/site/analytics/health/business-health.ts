import { BusinessAnalyticsService } from '@/common/reports/business-analytics-service';
import { UserService } from '@/common/session/user-service';
import { computed, reactive } from 'vue';
import { isThere, useLate } from '../late';
import { salesChart, standingOf } from './sales';
import { modemsToUpgradeADay } from './sunset';

/** What the maker knows of the current dealer. Each answer is shown as it comes; one that fails leaves its place empty. */
export function useBusinessHealth() {
  const dealerId = UserService.dealer_id!;
  const late = useLate();
  const sales = late(BusinessAnalyticsService.getSalesOverviewData(dealerId));
  const information = late(BusinessAnalyticsService.getDealerInformationData(dealerId));
  const levels = late(BusinessAnalyticsService.getDealerLevelData());
  const history = late(BusinessAnalyticsService.getMonthlySalesHistoryData(dealerId).then(salesChart));
  const wireless = late(BusinessAnalyticsService.getVelsorStatsData(dealerId));
  const newProducts = late(BusinessAnalyticsService.getNewProductsData(dealerId));
  const topProducts = late(
    BusinessAnalyticsService.getTopTenProductsPurchasedData(dealerId).then(({ TopProducts, TopProductsAllDealers }) =>
      TopProducts.map((own, place) => ({ own, all: TopProductsAllDealers[place] })),
    ),
  );

  const standing = computed(() =>
    isThere(sales.value) && isThere(information.value) && isThere(levels.value)
      ? standingOf(sales.value, information.value, levels.value)
      : 'met',
  );
  const modemsADay = computed(() =>
    isThere(wireless.value) ? modemsToUpgradeADay(wireless.value.Current3GModems) : 0,
  );
  return reactive({ sales, information, levels, history, wireless, newProducts, topProducts, standing, modemsADay });
}
