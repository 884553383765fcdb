import type { TestEvent } from '@/common/api/dealers';
import { refuse } from '../../core/errors';
import { makeSwitch, switches } from '../../core/switches';
import type { World } from '../../core/world';
import { textOf } from '../../panels/memory';
import { panelOf } from '../../panels/panels';
import type { System } from '../systems/systems';

/** Reads numbers from a text: "1,02" is 1 and 2. */
export const numbersIn = (text: unknown): number[] => textOf(text).split(',').map(Number).filter(Boolean);

/** A running test of a panel. Its results follow from the time since it started. */
interface RunningTest {
  readonly test: string;
  readonly startedAt: number;
  readonly body: Readonly<Record<string, unknown>>;
  /** The zones that were opened since the start of the test, even if they are closed again. */
  readonly opened: Set<number>;
}
/** The names of the events that a test reports, by test or kind of walk test. The motion test reports none. */
const SUBCATEGORIES: Readonly<Record<string, string>> = {
  communication_test: 'CommTestFinalResult',
  S: 'WalkTestZoneTrip',
  W: 'WalkTestWirelessCheckIn',
  zwave_test: 'ZwaveTestCheckIn',
  zwave_optimize: 'ZwaveOptimizeDeviceStatus',
};
const subcategoryOf = ({ test, body }: RunningTest) =>
  `Event::Subcategory::SystemMessage::${SUBCATEGORIES[test === 'walk_test' ? textOf(body.tipe) : test]}`;

/** Whether a panel supports tests. Large panels do since firmware 182, or 682 if it is international. */
export function canTest({ panels: [panel] }: System): boolean {
  const version = Number(panel?.software_version ?? 0);
  return !panel?.hardware_model?.startsWith('ZQ') || (version >= 182 && version < 600) || version >= 682;
}

const running = () => new Map<number, RunningTest>();

export const beginTest = (world: World, panelId: number, test: string, body: Readonly<Record<string, unknown>>) => {
  world.of(running).set(panelId, { test, startedAt: world.clock.now(), body, opened: new Set() });
  return { message: 'Test started' };
};
/** Ends a test. With code 602, panel 5007 asks to be disconnected after it. */
export const endTest = (world: World, panelId: number) => {
  world.of(running).delete(panelId);
  return panelId === 5007 ? { code: '602', message: 'Remote can remain connected.' } : { message: 'Test ended' };
};

const report = (
  number: string | number,
  statistics: NonNullable<TestEvent['panel_statistics']>[number] = {},
): TestEvent => ({
  panel_statistics: [statistics],
  event_details: [{ number }],
});

/** The result codes of communication paths that fail. */
const PATH_ENDS: Readonly<Record<string, number>> = { '5006 N': 8 };
const GOOD = { N: 4, C: 6 };

export function testEvents(world: World, panelId: number, subcategory?: string): TestEvent[] {
  const now = world.of(running).get(panelId);
  const panel = panelOf(world, panelId);
  if (!now || !panel || subcategory !== subcategoryOf(now)) return [];
  const { clock } = world;
  const seconds = clock.factor ? ((clock.now() - now.startedAt) / 1000) * clock.factor : 1000;

  if (now.test === 'communication_test') {
    const path = now.body.path_no_tt === 'C' ? 'C' : 'N';
    const step = Math.floor(seconds);
    const last = PATH_ENDS[`${panelId} ${path}`] ?? GOOD[path];
    return [report(1, { connection_type: path, status: step < GOOD[path] ? step : last })];
  }
  if (now.test === 'walk_test') {
    // Wireless zones report by themselves, and wired ones when they are opened.
    const zones = panel.own.list('zone_informations');
    const wireless = zones.filter((zone) => zone.wireless === 'Y').slice(0, Math.floor(seconds / 3));
    const opened = now.body.tipe === 'W' ? [] : zones.filter(({ number }) => now.opened.has(Number(number)));
    return [...new Set([...wireless, ...opened])].map(({ number }) => report(String(number)));
  }
  const devices = panel.own.list('zwave_setups');
  if (now.test === 'zwave_optimize')
    return devices
      .slice(0, Math.floor(seconds / 3))
      .map(({ number, isDead }) => report(String(number), { status: isDead ? 'F' : 'S' }));
  const { device_list } = now.body;
  const wanted = Array.isArray(device_list) ? device_list.map(Number) : [];
  const most: Readonly<Record<number, number>> = { 4: 7 };
  return devices
    .filter(({ number }) => wanted.includes(Number(number)))
    .map(({ number, isDead }) => {
      const max_count = Math.min(10, Math.floor(seconds));
      const heard = isDead ? 0 : (most[Number(number)] ?? 10);
      return report(String(number), { max_count, actual_count: Math.min(max_count, heard) });
    });
}

switches.zone = makeSwitch(
  'Opens or closes a zone.',
  { id: 'number', number: 'number', open: 'yes or no' },
  (world, { id, number = 0, open = false }) => {
    const panel = panelOf(world, id);
    if (!panel) throw refuse(404, 'There is no such panel.');
    if (!panel.own.find('zone_informations', number)) throw refuse(422, { number: ['is no zone of this panel'] });
    panel.setStatus(number, open ? 'O' : 'N');
    if (open) world.of(running).get(id!)?.opened.add(number);
  },
);
