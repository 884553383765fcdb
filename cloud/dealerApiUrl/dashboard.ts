/*
 * Serves the figures of a dealer's dashboard, with one GET route for each entry in ANSWERS. The
 * loop at the end builds those routes from the key, which becomes part of the path, and the
 * function, which computes the body. A new entry therefore needs no route of its own.
 */
import { type Call, routeGroup } from '../access/service';
import { informationOf, LEVELS, salesHistoryOf, salesOverviewOf } from '../world/analytics/business';
import { doorsOfDealer, wirelessOf } from '../world/analytics/figures';
import { newProductsOf, topProductsOf } from '../world/analytics/products';
import type { World } from '../core/world';

const service = routeGroup();
const PATH = '/api/v1/DealerDashboard';

/** What the dealer's dashboard shows besides its monthly figures. */
const ANSWERS: Readonly<Record<string, (world: World, dealerId: number) => object>> = {
  DealerInformation: informationOf,
  MonthlySalesHistory: salesHistoryOf,
  NewProducts: newProductsOf,
  SalesOverview: salesOverviewOf,
  TopProducts: (_, dealerId) => topProductsOf(dealerId),
  TotalDoors: (world, dealerId) => ({ total_doors: doorsOfDealer(world, dealerId) }),
  VelsorStats: wirelessOf,
};

// The levels are the same for every dealer, so the path names none and the right is checked
// without a dealer's id.
service.get(`${PATH}/DealerLevels`, ({ var: { caller }, json }) => {
  caller.must('canViewBusinessAnalytics');
  return json(LEVELS);
});

for (const [name, answer] of Object.entries(ANSWERS))
  service.get(`${PATH}/${name}/:dealer`, (call: Call) => {
    const { world, caller } = call.var;
    const { id } = caller.dealer(call.req.param('dealer'));
    caller.must('canViewBusinessAnalytics', id);
    return call.json(answer(world, id));
  });

export default service;
