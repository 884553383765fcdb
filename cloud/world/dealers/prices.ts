/*
 * Works out what a dealer pays for each service, in dollars: the common list plus that dealer's
 * surcharge. The result is a new object for each call, so changing it leaves the common list
 * alone.
 */
import type { PriceKey, PriceList } from '@/common/api/dealers';

const PRICES: PriceList = {
  ChargeArmingAppCell: 1,
  ChargeArmingAppNetwork: 0.75,
  ChargeFullAppNetwork: 3,
  ChargeFullAppNetworkCellBackup: 3.4,
  ChargeFullAppNetworkCellOther: 3.9,
  ChargeFullAppCell: 3.6,
  ChargeFullAppCellOther: 4.1,
  ChargeZWaveOnly: 1.5,
  Charge8Video: 4.95,
  Charge12Video: 6.95,
  Charge16Video: 8.95,
  ChargeZWave8Video: 5.95,
  ChargeZWave12Video: 7.95,
  ChargeZWave16Video: 9.95,
  ChargeTrafficCount: 1.1,
  ChargeSensorActivity: 0,
  ChargeVideoDoorbell: 2.25,
  ChargeVideoVerification: 1.95,
  ChargeVideoAnalytics: 2.95,
  ChargeAdvancedReportsCell: 0.65,
  ChargeAdvancedReportsNetwork: 0.5,
  RatePlan313: 5,
  RatePlan315: 6,
  RatePlan323: 7,
  RatePlan332: 8,
  RatePlan342: 9,
  RatePlan352: 10,
  RatePlanFire: 12,
  RatePlanBackup: 2.5,
  RatePlanSkyvaneV: 4.25,
  RatePlanZQ: 11,
  RatePlanZNL: 4.75,
  RatePlanFirstNet: 13,
  RatePlanFirstNetBackup: 6.5,
  RatePlanFirstNetFire: 14,
};

/** How many dollars a dealer pays more than others for each service. */
const SURCHARGES: Readonly<Record<number, number>> = { 381: 1 };

/**
 * A dealer without a surcharge pays the common prices. For 381, `RatePlanZNL` goes from 4.75 to
 * 5.75, and a service that is free for others costs 1.
 */
export function pricesOf(dealerId: number): PriceList {
  const surcharge = SURCHARGES[dealerId] ?? 0;
  // Adding fractions of dollars can leave tiny errors, so the sum is rounded to whole cents.
  const cents = (price: number) => Math.round((price + surcharge) * 100) / 100;
  return Object.fromEntries(Object.entries(PRICES).map(([key, price]) => [key as PriceKey, cents(price)]));
}
