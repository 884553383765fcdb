/*
 * Calls addresses of several services as the admin of another dealer and expects 404 for each,
 * whether the call reads, changes or deletes. That is also the answer for a missing record, so a
 * stranger does not learn which ids are in use. Each row holds a method, a path and sometimes a
 * body.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

/**
 * All rows share this one cloud. A row that got through and deleted something would change the
 * data for the rows after it.
 */
const { as } = testCloud();
const DEALER = 'dealerApiUrl/api/v1';

// Rows differ in what gives the stranger away. User 41003 belongs to dealer 741 but is asked for
// under 381, so that route has to compare the person's dealer with the one in the address.
test.each([
  ['GET', `${DEALER}/dealers/741/account_number/1`],
  ['GET', `${DEALER}/dealers/741/customerscore/2002`],
  ['GET', `${DEALER}/dealers/381/customerscore/2002`],
  ['GET', `${DEALER}/dealers/381/AutoActivateStatus/5024`],
  ['POST', `${DEALER}/dealers/381/AutoActivate`, { PanelId: 5013 }],
  ['GET', `${DEALER}/dealers/741/zn_defaults`],
  ['GET', `${DEALER}/dealers/741/services_defaults`],
  ['GET', `${DEALER}/dealers/381/SnapwireStatus/00A05013`],
  ['GET', `${DEALER}/client_events/panels/5013/initial_connection`],
  ['POST', `${DEALER}/Dealer/741/NearestCustomers`, { Distance: 9, Latitude: 45.5, Longitude: -122.6 }],
  ['GET', `${DEALER}/ServiceRequests/dealers/741`],
  ['GET', `${DEALER}/ServiceRequests/102001`],
  ['DELETE', `${DEALER}/ServiceRequests/102001`],
  ['POST', `${DEALER}/ServiceRequests`, { ControlSystemId: 5013, StartDate: '2026-01-01' }],
  ['GET', `${DEALER}/Referrals/Dealers/741/Data`],
  ['PUT', `${DEALER}/Referrals/123001`, { Redeemed: true }],
  ['GET', `${DEALER}/TechLocations/Live/Dealer/741`],
  ['GET', `${DEALER}/TechLocations/Dealer/381/User/41003?Date=0`],
  ['GET', 'integrationUrl/api/v1/integrations/dealerIntegrations?dealerId=741'],
  ['GET', 'apiUrl/v2/video_devices/21001'],
  ['GET', 'apiUrl/v2/video_channels/22001/streaming_details'],
  ['GET', 'apiUrl/v2/control_systems/5022/video_verification_info'],
  ['GET', 'apiUrl/v2/video_verification/22001/clips'],
  ['GET', 'apiUrl/v2/panels/5022/video_channel_mapped_zones'],
  ['GET', 'thirdPartyVideo/api/v1/hikvision_doorbells/23011/firmware/info?control_system_id=5023'],
  ['GET', 'thirdPartyVideo/api/v1/video_devices?control_system=5023'],
  ['DELETE', 'thirdPartyVideo/api/v1/video_devices/23001'],
  ['DELETE', 'thirdPartyVideo/api/v1/hikvision_doorbells/23011?control_system_id=5023'],
  ['POST', 'jobsApiUrl/api/v1/TempAppUser/Create', { PanelId: 5013, HoursTillDestruction: 1 }],
  ['GET', `${DEALER}/DealerCharges/list/741`],
  ['GET', `${DEALER}/CompetitorUpgrades/Dealer/381/ControlSystem/5019`],
  ['GET', 'jobsApiUrl/api/v1/pod/DealerCharges/dealer/741'],
  ['GET', 'jobsApiUrl/api/v1/pod/PanelOD/panel/5013'],
  ['PUT', 'jobsApiUrl/api/v1/pod/PanelOD/127001', { CanPOD: false }],
])('for another dealer there is nothing at %s %s', async (method, path, body?: object) => {
  const stranger = await as('admin@example.net');
  // A 403 fails here. Routes therefore have to look up the dealer or the record before they test a
  // right whose refusal would confirm that it exists.
  expect((await stranger(method, path, body)).status).toBe(404);
});
