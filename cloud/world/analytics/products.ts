import type { NewProduct, PurchasedProduct, TopProducts } from '@/common/api/analytics';
import type { World } from '../../core/world';
import { averageOf, rounded, sum } from './months';

type Product = readonly [part: string, primary: string, secondary?: string, tertiary?: string];

/** The products that are bought most come first. */
const BOUGHT: readonly Product[] = [
  ['K-7060-W', 'KEYPAD,LCD,WHITE'],
  ['S-1101', 'Door contact,wireless', 'white'],
  ['S-1127', 'Motion detector,wireless', 'pet immune', 'with bracket'],
  [
    'P-580-K',
    'Panel kit for shops and offices,with keypad,power supply,battery,siren,two door contacts,a motion detector,and a manual.',
  ],
  ['M-263LTE', 'Cellular modem,LTE'],
  ['S-1164', 'Smoke detector,wireless'],
  ['B-12-7', 'Battery,12 V,7 Ah'],
  ['K-9063', 'Keypad,touch,7 inch', 'black'],
  ['R-734', 'Door module,Wiegand'],
  ['S-1144', 'Key fob,four buttons'],
];
/** How many different products some dealers buy. */
const KINDS: Readonly<Record<number, number>> = { 741: 10, 381: 3 };

/**
 * How many a dealer bought each month, beginning with the current one. Each product sells a little less than the one
 * before.
 */
const bought = (place: number): number[] => Array.from({ length: 7 }, (_, ago) => 40 - 4 * place + ((ago * ago) % 5));

function row([PartNumber, PrimaryPartDescription, secondary, tertiary]: Product, months: number[]): PurchasedProduct {
  return {
    PartNumber,
    PrimaryPartDescription,
    SecondaryPartDescription: secondary ?? null,
    TertiaryPartDescription: tertiary ?? null,
    NumLastMonth: months[1],
    Num3MonthAvg: rounded(averageOf(months, 3)),
    Num6MonthAvg: rounded(averageOf(months, 6)),
  };
}

/** Other dealers buy the modem most. */
const BY_ALL = [BOUGHT[4], ...BOUGHT.filter((_, place) => place !== 4)];
const DEALERS = 25;

export function topProductsOf(dealerId: number): TopProducts {
  const count = KINDS[dealerId] ?? 0;
  return {
    TopProducts: BOUGHT.slice(0, count).map((product, place) => row(product, bought(place))),
    TopProductsAllDealers: BY_ALL.slice(0, count).map((product, place) =>
      row(
        product,
        bought(place).map((number) => number * DEALERS),
      ),
    ),
  };
}

/**
 * New products: how many days ago they came out, and how many dealer 741 has bought each month, beginning with the
 * current one.
 */
const NEW: readonly (readonly [part: string, name: string, daysAgo: number, months: readonly number[]])[] = [
  ['K-9070-B', 'Keypad,touch,10 inch,black', 0, [2]],
  ['S-1187', 'Water sensor,wireless', 70, [5, 8, 3]],
  ['V-4070', 'Camera,outdoor,with light', 130, [0, 0, 0, 0]],
  ['M-265LTE', 'Cellular modem,two carriers', 200, [6, 9, 7, 4, 5, 2, 1]],
];

export const newProductsOf = (world: World, dealerId: number): NewProduct[] =>
  dealerId === 741
    ? NEW.map(([PartNumber, PrimaryPartDescription, daysAgo, months]) => ({
        PartNumber,
        PrimaryPartDescription,
        ReleaseDate: world.daysAgo(daysAgo).slice(0, 10),
        LastMonth: months[1] ?? 0,
        LastThreeMonthsAverage: rounded(averageOf(months, 3)),
        LastSixMonthsAverage: rounded(averageOf(months, 6)),
        AllTimeTotal: sum(months),
      }))
    : [];
