/*
 * Adds a console switch that fills a dealer with systems or orders in bulk.
 */
import { makeSwitch, switches } from '../core/switches';
import { growOrders } from '../world/store/orders';
import { grow } from '../world/systems/grow';

switches.grow = makeSwitch(
  'Adds so many systems, all over the country, or so many orders to a dealer.',
  { dealer: 'number', systems: 'number', orders: 'number' },
  (world, { dealer = 741, systems, orders = 0 }) => {
    if (orders) growOrders(world, dealer, orders);
    // Orders alone add no systems; with neither number sent, grow still runs, with 0.
    if (systems !== undefined || !orders) grow(world, dealer, systems ?? 0);
  },
);
