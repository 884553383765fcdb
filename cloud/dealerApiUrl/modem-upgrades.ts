import type { ChosenCustomer, ModemUpgradeSettings, ScheduledUpgrade, UnavailableDate } from '@/common/api/modems';
import { notFound, refuse } from '../core/errors';
import { check, isEmail, listOf, required } from '../core/records';
import { bodyOf, type Call, family } from '../access/service';
import { Table, type World } from '../core/world';
import { customers } from '../world/people/customers';
import { carrierOf } from '../world/sims/sim-numbers';
import { isNotLte } from '../world/sims/sims';
import { systems } from '../world/systems/systems';

const service = family();
const PATH = '/api/v1/Dealers/:dealer';

const DAY = 86_400_000;
const visits = (world: World) => {
  const tomorrow = new Date(world.start + DAY).setHours(9, 0, 0, 0);
  const lastYear = new Date(tomorrow);
  lastYear.setFullYear(lastYear.getFullYear() - 1);
  return new Table<{ Id: number; PanelId: number; ScheduleDate: string }, 'Id'>(
    126_001,
    [
      [5008, tomorrow],
      [5009, lastYear.getTime()],
      [5019, tomorrow + 5 * DAY],
    ].map(([PanelId, at], place) => ({ Id: 126_001 + place, PanelId, ScheduleDate: new Date(at).toISOString() })),
    'Id',
  );
};

/** What each dealer has settled, by its id. */
interface Program {
  settings?: ModemUpgradeSettings;
  customers: ChosenCustomer[];
  dates: UnavailableDate[];
}
const programs = () => new Map<number, Program>();

const dealerOf = (call: Call) => call.var.caller.must('canViewCellularSunset').dealer(call.req.param('dealer')).id;
function programOf(call: Call): Program {
  const id = dealerOf(call);
  const all = call.var.world.of(programs);
  const program = all.get(id) ?? { customers: [], dates: [] };
  all.set(id, program);
  return program;
}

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
  return [{ visit, dealerId: customer.dealer_id }];
}

service.get(`${PATH}/ModemScheduledUpgrades`, (call) => {
  const { world, caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  const all = [...world.of(visits)].flatMap((visit) => describe(world, visit));
  return call.json(all.filter(({ dealerId }) => dealerId === id).map(({ visit }) => visit));
});
service.delete(`${PATH}/ModemScheduledUpgrades/:id`, (call) => {
  const { world } = call.var;
  const id = dealerOf(call);
  const visit = world.of(visits).get(call.req.param('id'));
  if (!visit || describe(world, visit)[0]?.dealerId !== id) throw notFound();
  world.of(visits).delete(visit.Id);
  return call.json({});
});

service.get(`${PATH}/ModemUpgrade/QualifiedCustomers`, (call) => {
  const id = dealerOf(call);
  const { world } = call.var;
  const old = new Set(
    world
      .of(systems)
      .filter(isNotLte)
      .map(({ customer_id }) => customer_id),
  );
  return call.json(world.of(customers).filter((customer) => customer.dealer_id === id && old.has(customer.id)));
});
service.get(`${PATH}/ModemUpgradeCustomers`, (call) => call.json(programOf(call).customers));
service.put(`${PATH}/ModemUpgradeCustomers/Select`, async (call) => {
  const sent = (await bodyOf<ChosenCustomer[]>(call)) as unknown as ChosenCustomer[];
  if (!Array.isArray(sent)) throw refuse(422, 'A list was expected.');
  const DealerId = dealerOf(call);
  programOf(call).customers = listOf(sent).map(({ CustomerId }) => ({
    DealerId,
    CustomerId: call.var.caller.customer(CustomerId).id,
  }));
  return call.json({});
});

service.get(`${PATH}/ModemUpgradeUnavailableDates`, (call) => call.json(programOf(call).dates));
service.put(`${PATH}/ModemUpgradeUnavailableDates/Select`, async (call) => {
  const sent = (await bodyOf(call)) as unknown as { SelectedDate: string }[];
  if (!Array.isArray(sent)) throw refuse(422, 'A list was expected.');
  const DealerId = dealerOf(call);
  programOf(call).dates = listOf(sent).map(({ SelectedDate }) => {
    if (Number.isNaN(Date.parse(SelectedDate))) throw refuse(422, { SelectedDate: ['is no date'] });
    return { Id: call.var.world.serial(), DealerId, UnavailableDate: SelectedDate };
  });
  return call.json({});
});

service.get(`${PATH}/ModemUpgradeSettings`, (call) => {
  const { settings } = programOf(call);
  if (!settings) throw notFound();
  return call.json(settings);
});
async function saveSettings(call: Call) {
  const sent = await bodyOf<ModemUpgradeSettings>(call);
  const settings: ModemUpgradeSettings = {
    DealerId: dealerOf(call),
    DaysAvailable: String(sent.DaysAvailable ?? ''),
    HoursAvailable: String(sent.HoursAvailable ?? ''),
    MaxPerSlot: Number(sent.MaxPerSlot ?? 1),
    Email: String(sent.Email ?? ''),
    UseStandardMessage: sent.UseStandardMessage !== false,
    CustomMessage: sent.CustomMessage ?? null,
  };
  check(settings, { Email: [required, isEmail] });
  programOf(call).settings = settings;
  return call.json(settings);
}
service.post(`${PATH}/ModemUpgradeSettings`, saveSettings);
service.put(`${PATH}/ModemUpgradeSettings`, saveSettings);

service.get('/api/v1/ModemUpgrade/Statistics', (call) => {
  const { world, caller } = call.var;
  if (!caller.isStaff) throw refuse(403, 'This is for the maker’s staff.');
  const CustomersEnabledCount = [...world.of(programs).values()].flatMap((program) => program.customers).length;
  return call.json({ CustomersEnabledCount, CustomersWhoScheduledCount: world.of(visits).size });
});

export default service;
