/*
 * Gathers seven independent readings about the current dealer and derives the chart, the sales
 * year, the standing and the daily modem count from them. The derived values are computed, so they
 * follow as answers arrive and need a sensible result while some are lacking. `reactive` unwraps
 * them for the caller.
 */
import { BusinessAnalyticsService } from '@/common/reports/business-analytics-service';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import { computed, reactive } from 'vue';
import { salesChart, salesYear, standingOf } from './sales';
import { modemsToUpgradeADay } from './sunset';

/**
 * The maker's figures about the current dealer. Each answer is shown as it arrives; a failed one leaves its place
 * empty.
 */
export function useBusinessHealth() {
  // Read once, so the readings stay with this dealer even if another is entered later.
  const dealerId = UserService.dealer_id!;
  const sales = useReading('sales', () => BusinessAnalyticsService.getSalesOverviewData(dealerId));
  const information = useReading('dealer information', () =>
    BusinessAnalyticsService.getDealerInformationData(dealerId),
  );
  const levels = useReading('dealer levels', BusinessAnalyticsService.getDealerLevelData);
  const history = useReading('sales history', () => BusinessAnalyticsService.getMonthlySalesHistoryData(dealerId));
  const wireless = useReading('wireless figures', () => BusinessAnalyticsService.getVelsorStatsData(dealerId));
  const newProducts = useReading('new products', () => BusinessAnalyticsService.getNewProductsData(dealerId));
  const topProducts = useReading('products purchased', async () => {
    const { TopProducts, TopProductsAllDealers } =
      await BusinessAnalyticsService.getTopTenProductsPurchasedData(dealerId);
    // Pairs both lists by position: the dealer's third product stands beside the third of all
    // dealers. If the second list is shorter, `all` is undefined.
    return TopProducts.map((own, place) => ({ own, all: TopProductsAllDealers[place] }));
  });

  const chart = computed(() => salesChart(history.value ?? []));
  // Without a history, `salesYear` uses its empty default and gives the current year.
  const year = computed(() => salesYear(history.value));
  // Needs all three readings. Until then, or if one fails, the dealer counts as "met".
  const standing = computed(() =>
    sales.value && information.value && levels.value ? standingOf(sales.value, information.value, levels.value) : 'met',
  );
  const modemsADay = computed(() => modemsToUpgradeADay(wireless.value?.Current3GModems));
  return reactive({
    sales,
    information,
    levels,
    history,
    chart,
    year,
    wireless,
    newProducts,
    topProducts,
    standing,
    modemsADay,
  });
}
