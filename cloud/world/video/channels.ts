import { MINUTE, HOUR } from '@/common/lib/time-spans';
import type { VideoChannel, VideoDevice, VideoDeviceRecord } from '@/common/api/video';
import { VIDEO_CHANNEL_LIMITS } from '@/common/config/media';
import { Table, type World } from '../../core/world';
import { type System, systems } from '../systems/systems';
import { videoDevices } from './video';

export type StoredChannel = VideoChannel & { readonly device_id: number };

export const newChannel = (world: World, device_id: number, number: number): Omit<StoredChannel, 'id'> => ({
  device_id,
  name: '',
  number,
  online: true,
  created_at: new Date(world.clock.now()).toISOString(),
  ceiling_mount: false,
  events_enabled: 'off',
  event_interval: 0,
  record_on_alarm: false,
  include_in_verification: false,
  stream_quality: 'medium',
  moveable: false,
  schedules: [],
  motion_detection_regions: [],
});

type Row = readonly [id: number, device: number, number: number, name: string, more?: Partial<VideoChannel>];

const inAlarm = { record_on_alarm: true };
const workingHours = (id: number) =>
  ({
    id,
    day: 'Weekday',
    start_hour: 8,
    start_minute: 0,
    start_am_pm: 'AM',
    end_hour: 6,
    end_minute: 0,
    end_am_pm: 'PM',
  }) as const;
const OFFICE = ['Office Door', 'Desk', 'Corridor'];
const emptyPlaces = (firstId: number, device: number, numbers: readonly number[]): Row[] =>
  numbers.map((number, place) => [firstId + place, device, number, `Camera ${number}`, { online: false }]);

const ROWS: readonly Row[] = [
  [22001, 21001, 1, 'Front Door', { ...inAlarm, events_enabled: 'on' }],
  [22002, 21002, 1, 'Sales Floor', { ceiling_mount: true, events_enabled: 'armed' }],
  [22003, 21003, 1, 'Back Room'],
  [22004, 21004, 1, 'Loading Dock'],
  [22005, 21005, 2, 'Till', { events_enabled: 'on' }],
  [22006, 21005, 4, 'Safe'],
  [22007, 21006, 1, 'Wine', { events_enabled: 'scheduled', schedules: [workingHours(1)] }],
  [22008, 21006, 2, 'Stairs', { stream_quality: 'custom' }],
  ...OFFICE.map((name, place): Row => [22009 + place, 21007, place + 1, name, place ? {} : inAlarm]),
  [22012, 21008, 1, 'Lobby', inAlarm],
  [22013, 21009, 1, 'Gate'],
  ...Array.from({ length: 16 }, (_, place): Row => [22014 + place, 21010, place + 1, `Hall ${place + 1}`]),
  ...emptyPlaces(22030, 21007, [4, 5, 6, 7, 8]),
  [22035, 21013, 1, 'Camera 1'],
  ...emptyPlaces(22036, 21013, [2, 3, 4, 5, 6, 7, 8]),
];
/** This camera was added just now, so its live picture can be seen. */
const ADDED_JUST_NOW = 22003;

/** The cameras of the maker's own devices. Only second-generation recorders also have places without a camera. */
export const videoChannels = (world: World) =>
  new Table<StoredChannel>(
    22001,
    ROWS.map(([id, device_id, number, name, more]) => ({
      ...newChannel(world, device_id, number),
      id,
      name,
      created_at: id === ADDED_JUST_NOW ? new Date(world.start - 5 * MINUTE).toISOString() : world.daysAgo(100),
      include_in_verification: true,
      ...more,
    })),
  );

export const channelsOf = (world: World, device: number): StoredChannel[] =>
  world
    .of(videoChannels)
    .filter(({ device_id }) => device_id === device)
    .sort((a, b) => a.number - b.number);

export const isSecondGeneration = ({ device_type, generation }: Pick<VideoDevice, 'device_type' | 'generation'>) =>
  device_type === 'nvr' && Number(generation) >= 2;

export const devicesOf = (world: World, system: number): VideoDevice[] =>
  world.of(videoDevices).filter(({ control_system_id }) => control_system_id === system);

/** How many more cameras a system can have. */
export function placesLeft(world: World, system: System): number {
  const used = devicesOf(world, system.id).flatMap(({ id }) => channelsOf(world, id).filter(({ online }) => online));
  return VIDEO_CHANNEL_LIMITS[system.services_manager.video_service_level] - used.length;
}

type Settings = Omit<VideoDeviceRecord, keyof VideoDevice | 'channels'>;
const settings = () =>
  new Map<number, Settings>([
    [
      21007,
      {
        ...fromTheFactory(),
        time_zone: 'Mountain Time (US & Canada)',
        local_username: 'desk',
        local_password: 'demo-pass-1',
      },
    ],
  ]);
export const fromTheFactory = (): Settings => ({
  firmware_version: '3.14.2',
  time_zone: 'Pacific Time (US & Canada)',
  daylight_saving: true,
  local_username: null,
  local_password: null,
});

/** The settings that are stored in the device itself. */
export function settingsOf(world: World, device: number): Settings {
  const all = world.of(settings);
  if (!all.has(device)) all.set(device, fromTheFactory());
  return all.get(device)!;
}

/** For the customer's privacy a camera can be seen only in its first hour, and during an alarm. */
export function mayBeSeen(world: World, device: VideoDevice, { created_at }: VideoChannel): boolean {
  const isNew = world.clock.now() - Date.parse(created_at) < HOUR;
  return isNew || world.of(systems).get(device.control_system_id)?.known.isInAlarm === true;
}

/** The cameras that have recorded the current alarm of a system. */
export function camerasInAlarm(world: World, { id, known }: System): StoredChannel[] {
  if (!known.isInAlarm) return [];
  const cameras = devicesOf(world, id).flatMap((device) => channelsOf(world, device.id));
  return cameras.filter(({ record_on_alarm }) => record_on_alarm);
}
