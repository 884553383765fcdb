/*
 * Plays the part of dealers who replace modems by appointment. World-held tables keep the visits
 * and, for each dealer, the settings, invited customers and blocked dates. The booking switch
 * turns its text into a system and a time and hands both to the booking step, which checks them
 * against the program of the customer's dealer. Only when all checks pass is a visit stored and
 * the dealer mailed.
 */
import { DAY } from '@/common/lib/time-spans';
import type { ChosenCustomer, ModemUpgradeSettings, UnavailableDate } from '@/common/api/modems';
import { refuse } from '../../core/errors';
import { sendMail } from '../../core/outbox';
import { makeSwitch, switches } from '../../core/switches';
import { Table, type World } from '../../core/world';
import { customers } from '../people/customers';
import { type System, systems } from '../systems/systems';

/** An appointment at which a panel gets a new modem. */
interface Visit {
  readonly Id: number;
  readonly PanelId: number;
  readonly ScheduleDate: string;
}
export const visits = (world: World): Table<Visit, 'Id'> => {
  // The hour is 9:00 on this machine's clock, not in UTC; setHours returns milliseconds, so the
  // result can be added to DAY.
  const tomorrow = new Date(world.start + DAY).setHours(9, 0, 0, 0);
  const lastYear = new Date(tomorrow);
  lastYear.setFullYear(lastYear.getFullYear() - 1);
  return new Table<Visit, 'Id'>(
    126_001,
    [
      [5008, tomorrow],
      [5009, lastYear.getTime()],
      [5019, tomorrow + 5 * DAY],
    ].map(([PanelId, at], place) => ({ Id: 126_001 + place, PanelId, ScheduleDate: new Date(at).toISOString() })),
    'Id',
  );
};

/** What a dealer has set for these appointments. */
interface Program {
  settings?: ModemUpgradeSettings;
  customers: ChosenCustomer[];
  dates: UnavailableDate[];
}
/** By dealer. */
export const programs = () => new Map<number, Program>();
/**
 * An empty program is stored on first use, so changes that a caller makes to it last. Its settings
 * stay undefined until someone sets them, and booking is refused until then.
 */
export function programFor(world: World, dealer: number): Program {
  const all = world.of(programs);
  const program = all.get(dealer) ?? { customers: [], dates: [] };
  all.set(dealer, program);
  return program;
}

/**
 * The order follows Date.getDay(), where 0 is Sunday, and the names are in lower case because the
 * offer is lowered before comparing.
 */
const DAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];
/**
 * Compares whole entries, so an offer of "10, 11" doesn't include "1".
 */
const isOffered = (offer: string, name: string) =>
  offer
    .split(',')
    .map((one) => one.trim().toLowerCase())
    .includes(name);

/** Books an appointment for a customer's system, at a time that the dealer offers. */
function book(world: World, system: System, at: Date): void {
  const { id, name, dealer_id } = world.of(customers).get(system.customer_id)!;
  const { settings, customers: invited, dates } = programFor(world, dealer_id);
  if (!settings) throw refuse(422, 'This dealer offers no upgrades yet.');
  if (!invited.some(({ CustomerId }) => CustomerId === id)) throw refuse(422, `${name} is not invited.`);
  if (!isOffered(settings.DaysAvailable, DAYS[at.getDay()])) throw refuse(422, 'No upgrades on this weekday.');
  // Hours are compared as text without a leading zero: a time of 08:00 needs the entry "8".
  if (!isOffered(settings.HoursAvailable, String(at.getHours()))) throw refuse(422, 'No upgrades at this hour.');
  // A blocked date covers the 24 hours from its parsed instant; the first instant is included, the
  // last is not.
  const isExcluded = ({ UnavailableDate: date }: UnavailableDate) =>
    at.getTime() >= Date.parse(date) && at.getTime() < Date.parse(date) + DAY;
  if (dates.some(isExcluded)) throw refuse(422, 'No upgrades on this day.');

  // setMinutes changes the date itself, so 08:40 is booked as 08:00 and the mail below shows 08:00
  // too.
  const ScheduleDate = new Date(at.setMinutes(0, 0, 0)).toISOString();
  // A visit knows just its panel, so the dealer is found through the system with the same id and
  // its customer.
  const dealerOf = (panel: number) => world.of(customers).get(world.of(systems).get(panel)?.customer_id)?.dealer_id;
  const inSlot = world.of(visits).filter((visit) => visit.ScheduleDate === ScheduleDate);
  // Visits of other dealers at the same hour don't count. With a MaxPerSlot of 2, the third
  // booking is refused.
  if (inSlot.filter(({ PanelId }) => dealerOf(PanelId) === dealer_id).length >= settings.MaxPerSlot)
    throw refuse(422, 'This hour is full.');
  world.of(visits).add({ PanelId: system.id, ScheduleDate });
  sendMail(world, {
    to: settings.Email,
    subject: 'A modem upgrade was scheduled',
    text: `${name}, ${system.name}: ${at.toLocaleString('en-US', { dateStyle: 'full', timeStyle: 'short' })}`,
  });
}

switches.booking = makeSwitch(
  'Books a modem upgrade for a system, at a time like "2027-01-04 08:00" on the clock of this machine.',
  { id: 'number', at: 'text' },
  (world, { id, at = '' }) => {
    const system = world.of(systems).get(id);
    if (!system) throw refuse(404, 'There is no such system.');
    const time = new Date(at);
    if (Number.isNaN(time.getTime())) throw refuse(422, { at: ['is no time'] });
    book(world, system, time);
  },
);
