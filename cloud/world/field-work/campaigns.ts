/*
 * Decides which of a dealer's app users get a campaign mail, and whether the dealer must still
 * wait before the next one. Choosing recipients goes from logins to persons: the logins of the
 * dealer's customers are gathered, a table of checks finds the customers whose systems already
 * have what is offered, and the rest are reduced to one entry per person. The waiting time is a
 * separate question that the choice of recipients does not consult, so a caller who needs both
 * must ask both.
 */
import { DAY } from '@/common/lib/time-spans';
import type { ServicesManager } from '@/common/api/systems';
import { CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE } from '@/common/config/workflow';
import { CAMPAIGN_MAILS, campaignPicture, type CampaignType } from '@/common/field-work/campaign-mails';
import { drawing, files } from '../../core/files';
import type { World } from '../../core/world';
import { customers } from '../people/customers';
import { type Login, logins, type Owner, persons } from '../people/people';
import { temporaryLogins } from '../people/temporary-logins';
import { type System, systems } from '../systems/systems';
import { vendorDevices, videoDevices } from '../video/video';

const {
  Automation,
  AppUserActivity,
  VideoDoorbell,
  VideoCameras,
  UserCodeManagment,
  SensorActivity,
  VideoVerification,
} = CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE;

export const TYPES: readonly CampaignType[] = Object.values(CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE);

/** Creates the pictures at the top of the campaign mails. */
export function campaignPictures(world: World): void {
  for (const type of TYPES)
    world.of(files).put(campaignPicture(type), drawing(CAMPAIGN_MAILS[type].name, 200 + type * 22, 1200, 400));
}

interface Campaign {
  readonly dealer: number;
  readonly type: CampaignType;
  /**
   * In milliseconds, like the world's clock that it is compared with.
   */
  readonly orderedAt: number;
}

/** The campaigns that were mailed, the oldest first. */
export const campaigns = (world: World): Campaign[] => [
  { dealer: 741, type: Automation, orderedAt: world.start - 2 * DAY },
];

/** Whether the last campaign was mailed less than seven days ago, counted by the calendar. */
export function isTooSoon(world: World, dealer: number): boolean {
  // Takes the last match without comparing times, so new campaigns must be appended to the list.
  const last = world.of(campaigns).findLast((one) => one.dealer === dealer);
  if (!last) return false;
  const free = new Date(last.orderedAt);
  // Counting starts at local midnight: a campaign mailed on the 3rd at 15:00 frees the dealer on
  // the 10th at 0:00, after six days and nine hours. `setDate` also carries over the end of a
  // month.
  free.setHours(0, 0, 0, 0);
  free.setDate(free.getDate() + 7);
  return world.clock.now() < free.getTime();
}

const anyOf =
  (...services: readonly (keyof ServicesManager)[]) =>
  (_: World, { services_manager }: System) =>
    services.some((service) => services_manager[service]);

/** The systems that already have what a campaign offers, so their customers get no mail. */
const HAS: Partial<Record<CampaignType, (world: World, system: System) => boolean>> = {
  [Automation]: anyOf('light_control_enabled', 'lock_control_enabled', 'thermostat_control_enabled'),
  [VideoDoorbell]: (world, { id }) =>
    Boolean(
      world.of(vendorDevices).find((one) => one.control_system_id === id && one.device_type === 'HIKVISION-DOORBELL'),
    ),
  // A doorbell alone does not count as a camera, so its owner can still get this campaign.
  [VideoCameras]: (world, { id }) =>
    Boolean(
      world.of(videoDevices).find((one) => one.control_system_id === id) ??
      world.of(vendorDevices).find((one) => one.control_system_id === id && one.device_type !== 'HIKVISION-DOORBELL'),
    ),
  [UserCodeManagment]: anyOf('user_code_edit_enabled'),
  [SensorActivity]: anyOf('sensor_activity_enabled'),
  [VideoVerification]: anyOf('video_verification_enabled'),
};

const isInactive = (world: World, own: readonly Login[]) =>
  own.every(({ last_sign_in_at: last }) => !last || Date.parse(last) <= world.clock.now() - 30 * DAY);

/** The app users who get a campaign. Somebody with several customers gets only one mail. */
export function recipientsOf(world: World, dealer: number, type: CampaignType): Owner[] {
  const passing = new Set([...world.of(temporaryLogins).values()].map(({ TempAppUserId }) => TempAppUserId));
  const appUsers = world
    .of(logins)
    .filter(
      ({ id, accessible_type, accessible_id }) =>
        accessible_type === 'Customer' &&
        !passing.has(id) &&
        world.of(customers).get(accessible_id)?.dealer_id === dealer,
    );
  const has = HAS[type];
  // Holds customers, not systems: one equipped system is enough to serve its customer. A type
  // without an entry in `HAS` leaves this empty.
  const served = new Set(
    has
      ? world
          .of(systems)
          .filter((system) => has(world, system))
          .map(({ customer_id }) => customer_id)
      : [],
  );
  const people = new Set(appUsers.map(({ person_id }) => person_id));
  return [...people].flatMap((person) => {
    const own = appUsers.filter(({ person_id }) => person_id === person);
    const isMeant =
      type === AppUserActivity ? isInactive(world, own) : !own.some(({ accessible_id }) => served.has(accessible_id));
    return isMeant ? [world.of(persons).get(person)!] : [];
  });
}
