/*
 * Checks the monthly total and the price texts that `pricing` works out from panel, services and
 * plan. Most tests put the price list of dealer 741 straight into `editor.priceList`; the last one
 * has `getPricingInfo` fetch it as two different users. Until there is a list, total and price
 * lines are undefined.
 */
import { pricesOf } from '../../../../cloud/world/dealers/prices';
import { testCloud } from '../../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { resetServices } from '@/common/lib/service';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test } from 'vitest';
import { ControlSystemsService } from '../control-systems-service';
import { appServices } from './app-services';
import { pricing } from './pricing';
import { editorWith } from './testing';

beforeEach(() => {
  resetServices();
  // `getPricingInfo` asks for nothing under another type.
  appProperties.type = 'tradewell';
});

const APP = { full_app_enabled: true };
/**
 * With a `sim_identifier` the first price of the pair in `FULL_APP` applies; a `comm_address`
 * alone selects the second.
 */
const CELL = { comm_type: 'cell', sim_identifier: '1' } as const;
const NETWORK = { comm_type: 'network' } as const;
const LIGHTS = { light_control_enabled: true };
const CAMERAS = { video_level: 'premium', video_service_level: 'standard_plus_four' } as const;
const door = (number: number, tracked: boolean) => ({ number, name: '', tracked });

// Plan 313 costs 5 and is charged only on cellular connections. Lights with cameras have one joint
// price, 7.95, not 1.50 + 6.95. The arming app ignores other services, so traffic count adds
// nothing to 1 + 5. Two doorbells make 2 × 2.25 = 4.50, and two tracked doors of three make 2 ×
// 0.50 = 1.
test.each([
  // panel, services, the month's total
  [CELL, { ...APP, ...LIGHTS, ...CAMERAS }, 3.6 + 5 + 7.95],
  [CELL, { ...APP, ...LIGHTS }, 3.6 + 5 + 1.5],
  [CELL, { ...APP, ...CAMERAS }, 3.6 + 5 + 6.95],
  [CELL, { arming_app_enabled: true, traffic_count_enabled: true }, 1 + 5],
  [CELL, { traffic_count_enabled: true }, 0],
  [NETWORK, { ...APP, hikvision_doorbell_enabled: true, doorbell_total: 2, sensor_activity_enabled: true }, 3 + 4.5],
  [
    { ...NETWORK, device_informations: [door(1, true), door(2, false), door(3, true)] },
    { ...APP, door_edit_enabled: true, real_time_events_enabled: true },
    3 + 1,
  ],
  [{ comm_type: 'persistent_w_cell_backup', comm_address: '5035550100' }, APP, 3.9 + 5],
  [{ comm_type: '' }, APP, undefined],
  [{ ...CELL, hardware_model: 'Video Only' }, APP, undefined],
] as const)('a system with %o and %o costs %s', (panel, services, total) => {
  const editor = editorWith([appServices, pricing], { panel: panel as object, services });
  ControlSystemsService.cellular.sim.selected_rate_plan = '313';
  expect([editor.totalCost, editor.priceLine('standard')]).toEqual([undefined, undefined]);
  editor.priceList = pricesOf(741);
  // Rounding to cents keeps floating-point sums comparable, and `?.` lets an undefined total match
  // an undefined expectation.
  expect(editor.totalCost?.toFixed(2)).toBe(total?.toFixed(2));
});

// A plan is missed only if an app is on, the connection is cellular and no plan is known; each
// later row breaks one of these conditions.
test.each([
  [CELL, APP, undefined, true],
  [CELL, APP, '317', false],
  [CELL, {}, undefined, false],
  [NETWORK, APP, undefined, false],
] as const)('with %o, %o and the plan %s the total says that a plan is missing: %s', (panel, services, plan, says) => {
  const editor = editorWith([appServices, pricing], { panel, services });
  expect(editor.isPlanMissing).toBe(false); // nor is there a total
  editor.priceList = pricesOf(741);
  ControlSystemsService.cellular.sim.selected_rate_plan = plan;
  expect(editor.isPlanMissing).toBe(says);
});

test('beside each choice stands what it costs', () => {
  const panel = { comm_type: 'persistent_w_cell_backup', sim_identifier: '1', programming_type: 'ZN40' } as const;
  const editor = editorWith([appServices, pricing], { panel, services: APP });
  editor.priceList = pricesOf(741);
  const choices = ['basic', 'standard', 'premium', 'video_level', 'real_time_events_enabled', 'geofencing_enabled'];
  const lines = () => choices.map((choice) => editor.priceLine(choice as 'basic'));
  // The arming app is not offered before the SIM is known.
  expect(lines()).toEqual([undefined, '$3.40/mo', '$5.65/mo', 'Starting at $4.95/mo', '$0.50/mo per door', 'Free']);
  ControlSystemsService.cellular.sim.isAvailable = true;
  // Once video is chosen, the exact price for its number of cameras replaces the starting price.
  Object.assign(editor.controlSystem.services_manager, CAMERAS);
  expect(lines()).toMatchObject({ 0: '$1.00/mo', 3: '$6.95/mo' });
  // A known plan without a charge gives 0, an unknown plan undefined. `map` calls the method
  // without its object, so it must not rely on `this`.
  expect(['317', 'ZN', 'other'].map(editor.getRatePlanPrice)).toEqual([12, 0, undefined]);
});

test.each([
  ['admin@example.com', 1],
  ['operator@example.com', 0],
])('%s asks for the prices %i times', async (email, times) => {
  const cloud = testCloud();
  const me = await cloud.as(email);
  transport.auth_token = me.user.authentication_token;
  transport.send = cloud.fetch;
  // The dealer must be set before `editorWith`, as `pricing` reads `dealer_id` when it is created.
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
  UserService.setUser(me.user);
  const asked: string[] = [];
  // Counting starts only here, so requests made while signing in are left out.
  transport.send = (request) => {
    asked.push(request.url);
    return cloud.fetch(request);
  };
  const editor = editorWith([appServices, pricing], { panel: NETWORK, services: APP });
  await editor.getPricingInfo();
  expect(asked).toHaveLength(times);
  expect(editor.totalCost).toBe(times ? 3 : undefined);
});
