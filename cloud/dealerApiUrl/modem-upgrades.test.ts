/*
 * Follows the upgrade of modems from both sides: customers who book a visit, and the dealer who
 * sets the terms and sees the result. The first test lifts one obstacle after another, so its
 * order matters: each refusal has to come from the one condition that is still unmet. The second
 * test checks that a modem is not reported twice once it belongs to a system.
 */
import { DAY } from '@/common/lib/time-spans';
import { expect, test } from 'vitest';
import type { Modem, QualifiedCustomer, ScheduledUpgrade } from '@/common/api/modems';
import { testCloud } from '../core/testing';

const DEALER = 'dealerApiUrl/api/v1/Dealers/741';

/** The Monday so many weeks after the next one, at that hour. */
function monday(weeks: number, hour: number): string {
  // Starts from tomorrow, so the result is not today. Run on a Monday, it begins at Tuesday and
  // ends a week ahead; run on a Sunday, it gives the next day.
  const day = new Date(Date.now() + DAY);
  while (day.getDay() !== 1) day.setDate(day.getDate() + 1);
  day.setDate(day.getDate() + 7 * weeks);
  return new Date(day.setHours(hour, 0, 0, 0)).toISOString();
}

test('a customer books within what the dealer offers, and the dealer is told', async () => {
  const { as, call } = testCloud();
  const ada = await as('admin@example.com');
  const book = (id: number, at: string) => call('POST', 'console/booking', { id, at });
  const why = async (id: number, at: string) => (await book(id, at)).data.error;
  const before: ScheduledUpgrade[] = (await ada('GET', `${DEALER}/ModemScheduledUpgrades`)).data;

  expect(await why(5008, monday(1, 8))).toMatch(/no upgrades yet/);
  const settings = { DaysAvailable: 'mon,', HoursAvailable: '8,9,', MaxPerSlot: 1, Email: 'upgrades@example.com' };
  // There are no settings to change yet, so PUT finds nothing and POST has to create them.
  expect((await ada('PUT', `${DEALER}/ModemUpgradeSettings`, settings)).status).toBe(404);
  expect((await ada('POST', `${DEALER}/ModemUpgradeSettings`, settings)).status).toBe(200);
  expect(await why(5008, monday(1, 8))).toMatch(/not invited/);
  const qualified: QualifiedCustomer[] = (await ada('GET', `${DEALER}/ModemUpgrade/QualifiedCustomers`)).data;
  expect(qualified).toHaveLength(10);
  const invited = qualified.map(({ id, dealer_id }) => ({ CustomerId: id, DealerId: dealer_id }));
  await ada('PUT', `${DEALER}/ModemUpgradeCustomers/Select`, invited);
  // Blocks the whole day, although the date is sent with hour 0: a booking for 8 o'clock on it is
  // refused below.
  await ada('PUT', `${DEALER}/ModemUpgradeUnavailableDates/Select`, [{ SelectedDate: monday(0, 0) }]);

  expect(await why(5008, monday(0, 8))).toMatch(/this day/);
  expect(await why(5008, monday(1, 10))).toMatch(/this hour/);
  // One day after a Monday is a Tuesday, which "mon," does not offer, while the hour of 8 would be
  // fine.
  expect(await why(5008, new Date(Date.parse(monday(1, 8)) + DAY).toISOString())).toMatch(/weekday/);
  expect((await book(5008, monday(1, 8))).status).toBe(204);
  // MaxPerSlot is 1 and the booking above took 8 o'clock, so the same customer gets in only at 9.
  expect(await why(6244, monday(1, 8))).toMatch(/full/);
  expect((await book(6244, monday(1, 9))).status).toBe(204);

  const [mail] = (await call('GET', 'console/outbox')).data.slice(1);
  expect(mail).toMatchObject({
    to: 'upgrades@example.com',
    text: expect.stringContaining('Pine Lake Resort, Cabin 3'),
  });
  const visits: ScheduledUpgrade[] = (await ada('GET', `${DEALER}/ModemScheduledUpgrades`)).data;
  // The dealer has visits from the start, so only those with a new Id count as added.
  const added = visits.filter(({ Id }) => !before.some((old) => old.Id === Id));
  expect(added.map(({ PanelId, ScheduleDate }) => [PanelId, ScheduleDate])).toEqual([
    [5008, monday(1, 8)],
    [6244, monday(1, 9)],
  ]);
  expect((await ada('DELETE', `${DEALER}/ModemScheduledUpgrades/${added[0].Id}`)).status).toBe(200);
  // Removing the visit at 8 o'clock frees its place, and a third customer can book the hour that
  // was full.
  expect((await book(6344, monday(1, 8))).status).toBe(204);
});

test('an unused modem is in the report only once, even after it was built into a system', async () => {
  const ada = await testCloud().as('admin@example.com');
  const old = async () => {
    const modems: Modem[] = (await ada('GET', 'dealerApiUrl/api/v1/Modems/List/741')).data;
    return modems.filter(({ Radio }) => Radio !== 'LTE');
  };
  const spare = (await old()).find(({ ControlSystemId }) => !ControlSystemId)!;
  const customer = { name: 'Nell Frost', email: 'nell@example.com' };
  const { id } = (await ada('POST', 'apiUrl/v2/dealers/741/customers', { customer })).data.customer;
  // The SIM of the spare modem ties the new panel to it.
  const panel = { name: 'ZN40', hardware_model: 'ZN40', comm_type: 'cell', sim_identifier: spare.Sim };
  const created = await ada('POST', `apiUrl/v2/customers/${id}/control_systems`, {
    control_system: { name: 'Home', panels_attributes: [{ ...panel, account_prefix: 1, account_number: 78 }] },
  });
  const modems = (await old()).filter(({ Sim }) => Sim === spare.Sim);
  // An array must also match in length, so a second entry with the same SIM would fail here.
  expect(modems).toMatchObject([{ CustomerId: id, ControlSystemId: created.data.control_system.id }]);
});
