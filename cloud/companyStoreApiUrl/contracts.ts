/*
 * Serves a dealer's monitoring contracts, with the same three routes for the store and for the
 * sales app. The loop over CHANNELS binds a path to a channel, and own() and changed() close over
 * that channel, so rows of the two don't mix. POST starts from blank() and PUT from the stored
 * row; both run through changed() before anything is written.
 */
import type { Channel, MonitoringContractRecord } from '@/common/api/store';
import { editedSeller, viewedSeller } from '../access/selling';
import { type Call, routeGroup, sentOf } from '../access/service';
import { notFound } from '../core/errors';
import { between, check, oneOf, required, applyFields, unique } from '../core/records';
import { contracts, type Own, withoutDealer } from '../world/store/catalogue';

const service = routeGroup();

const CHANNELS: readonly (readonly [list: string, channel: Channel])[] = [
  ['monitoring_contracts', 'costore'],
  ['sales_app_monitoring_contracts', 'pellora'],
];
const TERMS = [1, 12, 24, 36, 48, 60];
const ON_DEMAND = 0;

const blank = (dealer_id: number): Own<MonitoringContractRecord> => ({
  id: 0,
  dealer_id,
  available: false,
  length_of_service: null,
  base_price: 0,
  additional_automation: 0,
  additional_cameras: 0,
  additional_cellular: 0,
  on_demand: false,
  hardware_discount: null,
  hardware_discount_in_dollars: null,
});

const answer = (row: Own<MonitoringContractRecord>) => ({ monitoring_contract: withoutDealer(row) });

for (const [list, channel] of CHANNELS) {
  const path = `/api/v1/dealers/:dealer/${list}`;
  const own = (call: Call, dealer: number) =>
    call.var.world.of(contracts)[channel].filter((one) => one.dealer_id === dealer);

  /** Returns the contract with the sent fields. There can be only one for each length. */
  async function changed(call: Call, before: Own<MonitoringContractRecord>) {
    const sent = await sentOf<MonitoringContractRecord>(call, 'monitoring_contract');
    // blank() lies beneath the stored row to fill fields it lacks, and the sent fields go on top.
    // The checks below see this merged contract, so sending just available: true also tests the
    // stored prices.
    const contract = applyFields({ ...blank(before.dealer_id), ...before }, sent, ['dealer_id']);
    // Leaves out the contract itself, or a PUT that keeps its term would be refused as a duplicate
    // of itself.
    const others = own(call, before.dealer_id).filter(({ id }) => id !== before.id);
    const isTaken = (term: unknown) => others.some(({ length_of_service }) => length_of_service === term);
    const price = [...(contract.available ? [required] : []), between(0, 999_999.99)];
    // An on-demand contract can't have a length from TERMS: 12 with on_demand true is refused, 0
    // is accepted. As 0 is compared like other lengths, a dealer gets one on-demand contract in a
    // channel.
    check(contract, {
      length_of_service: [
        ...(contract.available ? [required] : []),
        oneOf(null, ...(contract.on_demand ? [ON_DEMAND] : TERMS)),
        unique(isTaken),
      ],
      base_price: price,
      additional_automation: price,
      additional_cameras: price,
      additional_cellular: price,
      hardware_discount: [between(0, 100)],
      hardware_discount_in_dollars: [between(0, 999)],
    });
    return contract;
  }

  service.get(path, (call) => {
    const { id } = viewedSeller(call);
    return call.json({ monitoring_contracts: own(call, id).map(withoutDealer) });
  });
  service.post(path, async (call) => {
    const contract = await changed(call, blank(editedSeller(call, channel).id));
    return call.json(answer(call.var.world.of(contracts)[channel].add(contract)), 201);
  });
  service.put(`${path}/:id`, async (call) => {
    const { id } = editedSeller(call, channel);
    const contract = own(call, id).find((one) => one.id === Number(call.req.param('id')));
    if (!contract) throw notFound();
    return call.json(answer(Object.assign(contract, await changed(call, contract))));
  });
}

export default service;
