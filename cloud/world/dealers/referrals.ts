/*
 * Supplies the referrals of dealer 741, the template for its offer, and the path of a dealer's
 * referral photo. The referrals are expanded from short rows, whose position decides the id, the
 * contact data and whether the reward is redeemed.
 */
import type { Referral, ReferralTemplate } from '@/common/api/field-work';
import { Table, type World } from '../../core/world';

type Row = readonly [name: string, daysAgo: number, by: string, customer: number | null, campaign: string | null];

/**
 * Keep the newest first: `OPEN` counts from the top, so the first three are open and those from
 * Nell Ivory on are redeemed.
 */
const ROWS: readonly Row[] = [
  ['Rita Blom', 1, "Una O'Neil", 2002, null],
  ['Per & Söner <AB>', 3, 'c2003@home.example.com', 2003, 'VideoDoorbell'],
  ['Theo Marsh', 9, 'a.friend@home.example.com', null, 'Automation'],
  ['Nell Ivory', 20, 'Ann Adler', 2101, null],
  ['Otto Crane', 45, 'Ann Lee', 2321, 'AppUserActivity'],
  ['Jo Penn', 80, 'Una O’Neil', 2002, null],
];
/** How many of the newest referrals are still open. */
const OPEN = 3;
/**
 * Used by the referrals and the template, so that both name the same offer.
 */
const OFFER = {
  CustomerMessage: 'A month of monitoring for free',
  ReferredToMessage: '50 dollars off the installation',
};

/**
 * The first row gets id 123001, lead1 and the phone number 5035557100; every second row has no
 * phone. A row without a campaign counts as coming from the app, the others from an email.
 */
export const referrals = (world: World) =>
  new Table<Referral, 'Id'>(
    123_001,
    ROWS.map(([ReferredToName, days, ReferredByNameOrEmail, ReferredByCustomerId, CampaignType], place) => ({
      Id: 123_001 + place,
      DealerId: 741,
      CreatedAt: world.daysAgo(days),
      ReferredToName,
      ReferredToEmail: `lead${place + 1}@home.example.com`,
      ReferredToPhone: place % 2 ? null : `503555${7100 + place}`,
      ReferralType: CampaignType ? 'Email' : 'App',
      CampaignType,
      ReferredByNameOrEmail,
      ReferredByCustomerId,
      ...OFFER,
      Redeemed: place >= OPEN,
    })),
    'Id',
  );

/** Each dealer has at most one. */
export const referralTemplates = (world: World) =>
  new Table<ReferralTemplate, 'Id'>(
    124_001,
    [{ Id: 124_001, DealerId: 741, CreatedAt: world.daysAgo(200), ...OFFER, HasPhoto: false, PhotoLinkSrc: null }],
    'Id',
  );

export const referralPhoto = (dealerId: number) =>
  `/Uploads/ReferralProgramImages/${dealerId}/ReferralImage/ReferralImage_768w_432h_max.png`;
