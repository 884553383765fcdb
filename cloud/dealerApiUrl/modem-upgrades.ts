/*
 * Serves a dealer's modem upgrade program: the visits customers have scheduled, who qualifies, who
 * was chosen, which dates are blocked, and the settings. Most dealer routes go through dealerOf,
 * which resolves the dealer in the path and demands canViewCellularSunset, and then read or
 * replace one part of that dealer's program. Visits sit in one store for all dealers and belong to
 * a dealer only through the panel's system and its customer, so describe has to look that up. The
 * statistics route at the end counts across all dealers.
 */
import type { ChosenCustomer, ModemUpgradeSettings, ScheduledUpgrade } from '@/common/api/modems';
import { notFound, refuse } from '../core/errors';
import { atMost, check, isEmail, listOf, matches, required } from '../core/records';
import { bodyOf, type Call, routeGroup } from '../access/service';
import type { World } from '../core/world';
import { customers } from '../world/people/customers';
import { carrierOf } from '../world/sims/sim-numbers';
import { isNotLte } from '../world/sims/sims';
import { programFor, programs, visits } from '../world/sims/upgrades';
import { systemsOfDealer } from '../world/systems/dealer-systems';
import { systems } from '../world/systems/systems';

const service = routeGroup();
const PATH = '/api/v1/Dealers/:dealer';

/**
 * The dealer is resolved first because the right is then checked for that very dealer. Throws when
 * either step refuses, so callers can use the returned id without further checks.
 */
function dealerOf({ var: { caller }, req }: Call): number {
  const { id } = caller.dealer(req.param('dealer'));
  caller.must('canViewCellularSunset', id);
  return id;
}
const programOf = (call: Call) => programFor(call.var.world, dealerOf(call));

/**
 * Returns a list of one or of none, so that flatMap silently drops visits whose system or customer
 * no longer exists.
 */
function describe(world: World, { Id, PanelId, ScheduleDate }: { Id: number; PanelId: number; ScheduleDate: string }) {
  const system = world.of(systems).get(PanelId);
  const customer = world.of(customers).get(system?.customer_id);
  if (!system || !customer) return [];
  const [panel] = system.panels;
  const visit: ScheduledUpgrade = {
    Id,
    CustomerId: customer.id,
    CustomerName: customer.name,
    PanelId,
    PanelName: system.name,
    ScheduleDate,
    SimCarrier: carrierOf(panel.sim) ?? '',
    SoftwareVersion: String(panel.software_version ?? ''),
  };
  // The dealer id travels beside the visit, so callers can filter on it without sending it to the
  // client.
  return [{ visit, dealerId: customer.dealer_id }];
}

/** Who may view customers can read this as well, because the phone's home screen shows how many upgrades there are. */
service.get(`${PATH}/ModemScheduledUpgrades`, (call) => {
  const { world, caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  // Either right is enough: the second is demanded only when the first is missing for this dealer.
  if (!caller.may('canViewCellularSunset', id)) caller.must('canViewCustomers');
  const all = [...world.of(visits)].flatMap((visit) => describe(world, visit));
  return call.json(all.filter(({ dealerId }) => dealerId === id).map(({ visit }) => visit));
});
service.delete(`${PATH}/ModemScheduledUpgrades/:id`, (call) => {
  const { world } = call.var;
  const id = dealerOf(call);
  const visit = world.of(visits).get(call.req.param('id'));
  // An unknown visit, one of another dealer and one whose system is gone all end in the same 404.
  // In the last case describe returns an empty list, and undefined never equals the dealer's id.
  if (!visit || describe(world, visit)[0]?.dealerId !== id) throw notFound();
  world.of(visits).delete(visit.Id);
  return call.json({});
});

service.get(`${PATH}/ModemUpgrade/QualifiedCustomers`, (call) => {
  const id = dealerOf(call);
  const { world } = call.var;
  // A set, because a customer with several old systems must still be listed only once.
  const old = new Set(
    systemsOfDealer(world, id)
      .filter(isNotLte)
      .map(({ customer_id }) => customer_id),
  );
  const qualified = world.of(customers).filter((customer) => old.has(customer.id));
  return call.json(qualified.map((customer) => ({ id: customer.id, dealer_id: id, name: customer.name })));
});
service.get(`${PATH}/ModemUpgradeCustomers`, (call) => call.json(programOf(call).customers));
service.put(`${PATH}/ModemUpgradeCustomers/Select`, async (call) => {
  const sent = (await bodyOf<ChosenCustomer[]>(call)) as unknown as ChosenCustomer[];
  if (!Array.isArray(sent)) throw refuse(422, 'A list was expected.');
  const DealerId = dealerOf(call);
  const own = call.var.world.of(customers).filter(({ dealer_id }) => dealer_id === DealerId);
  // The new list is complete before it is assigned, so one foreign customer in the request leaves
  // the previous selection as it was. What is sent replaces the selection and is not added to it.
  programOf(call).customers = listOf(sent).map(({ CustomerId }) => {
    if (!own.some(({ id }) => id === CustomerId)) throw refuse(422, { CustomerId: ['is invalid'] });
    return { DealerId, CustomerId };
  });
  return call.json({});
});

service.get(`${PATH}/ModemUpgradeUnavailableDates`, (call) => call.json(programOf(call).dates));
service.put(`${PATH}/ModemUpgradeUnavailableDates/Select`, async (call) => {
  const sent = (await bodyOf(call)) as unknown as { SelectedDate: string }[];
  if (!Array.isArray(sent)) throw refuse(422, 'A list was expected.');
  const DealerId = dealerOf(call);
  // Date.parse only tests the text, which is then stored as it was sent. Each save gives the dates
  // new ids, so an id from an earlier answer doesn't outlive the next save.
  programOf(call).dates = listOf(sent).map(({ SelectedDate }) => {
    if (Number.isNaN(Date.parse(SelectedDate))) throw refuse(422, { SelectedDate: ['is no date'] });
    return { Id: call.var.world.serial(), DealerId, UnavailableDate: SelectedDate };
  });
  return call.json({});
});

service.get(`${PATH}/ModemUpgradeSettings`, (call) => {
  const { settings } = programOf(call);
  // A dealer has no settings until the first POST, which clients see as a 404.
  if (!settings) throw notFound();
  return call.json(settings);
});
/**
 * Shared by POST and PUT. The record is built anew from the body, so a field left out of a PUT
 * falls back to its default here and not to the stored value. Only the creation stamp is taken
 * from the settings passed as before; without them creation and update get the same time and user.
 */
async function saveSettings(call: Call, before?: ModemUpgradeSettings) {
  const sent = await bodyOf<ModemUpgradeSettings>(call);
  const { world, caller } = call.var;
  const [UpdatedAt, UpdatedBy] = [new Date(world.clock.now()).toISOString(), caller.login.id];
  const settings: ModemUpgradeSettings = {
    DealerId: dealerOf(call),
    DaysAvailable: String(sent.DaysAvailable ?? ''),
    HoursAvailable: String(sent.HoursAvailable ?? ''),
    MaxPerSlot: Number(sent.MaxPerSlot ?? NaN),
    Email: String(sent.Email ?? ''),
    UseStandardMessage: sent.UseStandardMessage === true,
    CustomMessage: sent.CustomMessage ?? null,
    DefaultMessage: sent.DefaultMessage ?? null,
    CreatedAt: before?.CreatedAt ?? UpdatedAt,
    CreatedBy: before?.CreatedBy ?? UpdatedBy,
    UpdatedAt,
    UpdatedBy,
  };
  // Every day or hour must be followed by a comma: "mon,tue," passes and "mon,tue" is refused.
  // Hours run from 7 to 18, so "7,18," passes and "19," does not. A missing MaxPerSlot became NaN
  // above, which fails the integer test.
  check(settings, {
    DaysAvailable: [matches(/^(\s*(sun|mon|tue|wed|thu|fri|sat)\s*,)*\s*$/i, 'is no list of days')],
    HoursAvailable: [matches(/^(\s*([7-9]|1[0-8])\s*,)*\s*$/, 'is no list of hours')],
    MaxPerSlot: [(most) => !(Number.isInteger(most) && Number(most) > 0) && 'is no number of upgrades'],
    Email: [required, isEmail],
    CustomMessage: [atMost(640)],
  });
  // Stored only after the check, so a refused body leaves the earlier settings in force.
  programOf(call).settings = settings;
  return call.json(settings);
}
service.post(`${PATH}/ModemUpgradeSettings`, (call) => {
  // Creating twice is refused, else a second POST would overwrite the first creation stamp.
  if (programOf(call).settings) throw refuse(422, 'This dealer has settings already.');
  return saveSettings(call);
});
service.put(`${PATH}/ModemUpgradeSettings`, (call) => {
  const { settings } = programOf(call);
  if (!settings) throw notFound();
  return saveSettings(call, settings);
});

service.get('/api/v1/ModemUpgrade/Statistics', (call) => {
  const { world, caller } = call.var;
  caller.must('canViewVelsorStats');
  // Adds up the chosen customers of every dealer's program: lists of 3 and 2 customers give 5.
  const CustomersEnabledCount = [...world.of(programs).values()].flatMap((program) => program.customers).length;
  return call.json({ CustomersEnabledCount, CustomersWhoScheduledCount: world.of(visits).size });
});

export default service;
