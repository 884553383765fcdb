/*
 * Answers one row for each shipped order of the dealer being viewed, joining the shipment with the
 * system it went to. Nothing is stored for it: the programming fields are worked out from the
 * order number, the shipping time and the system's state.
 */
import type { Shipment } from '@/common/api/store-orders';
import { viewedSeller } from '../access/selling';
import { routeGroup } from '../access/service';
import { sales, type Shipped } from '../world/store/orders';
import { stateOf, systems } from '../world/systems/systems';

const service = routeGroup();

/** The state of all shipped orders. A panel is programmed as soon as it is connected. */
service.get('/api/v1/dealers/:dealer/OrdersSummary', (call) => {
  const { world, caller } = call.var;
  const { id } = viewedSeller(call);
  caller.must('canViewOrderDetails', id);
  const { orders, shipped } = world.of(sales);

  // Without a known system its fields are null and the status is complete, because only a known
  // system in state new counts as scheduled. Order 12 gets the programming id 1000012.
  function toShipment({ order, at, system: systemId }: Shipped): Shipment {
    const date = new Date(at).toISOString();
    const system = world.of(systems).get(systemId);
    return {
      AlarmStoreOrderId: order,
      SerialNumber: system?.panels[0]?.serial_number ?? null,
      OrderCreatedAt: date,
      CustomerId: system?.customer_id ?? null,
      ControlSystemId: system?.id ?? null,
      AutoProgrammingId: order + 1_000_000,
      AutoProgrammingStatus: system && stateOf(system) === 'new' ? 'scheduled' : 'complete',
      AutoProgrammingCreatedAt: date,
      AutoProgrammingUpdatedAt: date,
      ItemType: 'control_panel',
    };
  }
  // A shipment carries only its order number, so the dealer is found through the order.
  return call.json(shipped.filter(({ order }) => orders.get(order)?.dealer.id === id).map(toShipment));
});

export default service;
