/*
 * Supplies the tables from which reports are made, either live or from a copy that is some seconds
 * old. The lag switch and sourceOf share one state for each world: the switch sets it, and
 * sourceOf renews the copy when it has aged enough.
 */
import { makeSwitch, switches } from '../../core/switches';
import { Table, type World } from '../../core/world';
import { customers } from '../../world/people/customers';
import { dealers } from '../../world/dealers/dealers';
import { events } from '../../world/systems/events';
import { formerStaff, logins, persons } from '../../world/people/people';
import { permissions } from '../../world/people/permissions';
import { systems } from '../../world/systems/systems';
import { vendorDevices, videoDevices } from '../../world/video/video';

const SECTIONS = {
  customers,
  dealers,
  events,
  formerStaff,
  logins,
  persons,
  permissions,
  systems,
  vendorDevices,
  videoDevices,
};

/** The data from which reports are made. */
export type Source = { readonly [Name in keyof typeof SECTIONS]: ReturnType<(typeof SECTIONS)[Name]> };

const live = (world: World) =>
  Object.fromEntries(Object.entries(SECTIONS).map(([name, section]) => [name, world.of<unknown>(section)])) as Source;

function copy(world: World): Source {
  // The rows are cloned deeply, since a later change to a live row would otherwise show in the
  // copy.
  const copies = Object.entries(live(world)).map(([name, table]) => [
    name,
    new Table<{ id: number }>(0, structuredClone([...table])),
  ]);
  return Object.fromEntries(copies);
}

/** How many seconds the reporting service lags behind, and the copy from which it then answers. */
const lag = () => ({ seconds: 0, copy: undefined as Source | undefined, takenAt: 0 });

switches.lag = makeSwitch(
  'The reporting service answers from a copy that is renewed only every so many seconds.',
  { seconds: 'number' },
  (world, { seconds = 0 }) => {
    // The first copy is taken at once. With 0 seconds there is none, and sourceOf falls back to
    // the live tables.
    Object.assign(world.of(lag), { seconds, copy: seconds ? copy(world) : undefined, takenAt: world.clock.now() });
  },
);

export function sourceOf(world: World): Source {
  const behind = world.of(lag);
  const now = world.clock.now();
  // No timer runs: the copy is renewed by the first report that comes 60,000 ms or more after it
  // was taken, if the lag is 60.
  if (behind.copy && now - behind.takenAt >= behind.seconds * 1000)
    Object.assign(behind, { copy: copy(world), takenAt: now });
  return behind.copy ?? live(world);
}
