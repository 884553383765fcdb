/*
 * Holds the wording of the engagement campaigns and turns one of them into a complete HTML mail.
 * `campaignMail` looks up the words by campaign type, adds the picture at the head and the
 * dealer's details at the foot, and returns the page as one string. It neither sends nor fetches
 * anything, so the same arguments give the same page. The words and the dealer's details are plain
 * text until the page is put together, where `escapeMarkup` is applied to them.
 */
import type { Dealer } from '@/common/api/dealers';
import { PROPS } from '@/common/config/props';
import { CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE } from '@/common/config/workflow';
import { escapeMarkup } from '@/common/systems/notes/note-text';

/**
 * The union of the constant's values, not of its key names. The same value is the key into
 * `CAMPAIGN_MAILS`, the name of the picture file and what the scheduler job carries.
 */
export type CampaignType = (typeof CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE)[keyof typeof CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE];

/**
 * Plain text, not HTML: `campaignMail` escapes these fields, so a tag or an entity written here
 * would be shown to the reader letter by letter.
 */
interface Words {
  /** The name of the campaign, for the dealer. */
  readonly name: string;
  /**
   * Used twice in the page, as its `<title>` and as the heading under the picture.
   */
  readonly title: string;
  /** The preview text that mailboxes show beside the title. */
  readonly preview: string;
  /**
   * Each entry becomes a paragraph of its own.
   */
  readonly body: readonly string[];
  /**
   * Shown as a bulleted list after the paragraphs.
   */
  readonly points: readonly string[];
}

/**
 * Taken out of the constant so that they can be computed keys below. The names have to match the
 * constant's keys letter by letter, including `UserCodeManagment`.
 */
const {
  Automation,
  AppUserActivity,
  VideoDoorbell,
  VideoCameras,
  UserCodeManagment,
  SensorActivity,
  VideoVerification,
} = CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE;

/**
 * `satisfies` makes the compiler reject the table if a campaign type has no words, so a new type
 * needs an entry here before the code compiles. `as const` keeps the texts read-only.
 */
export const CAMPAIGN_MAILS = {
  [Automation]: {
    name: 'Automation',
    title: 'A home that thinks along',
    preview: 'Lights, locks and thermostats, all in your Hearthview app.',
    body: [
      'Your security system can do more than keep watch. Add lights, locks and thermostats, and run them from the Hearthview app you already have.',
      'They work together, too: one touch as you leave locks the door, turns off the lights and lowers the heat.',
    ],
    points: ['Come home to a lit house', 'Lock up from anywhere', 'Heat only when somebody is there'],
  },
  [AppUserActivity]: {
    name: 'App Inactivity',
    title: 'We haven’t seen you in a while',
    preview: 'Trouble signing in to Hearthview? We are glad to help.',
    body: [
      'It has been some time since you last opened your Hearthview app. If you have trouble signing in, call us or answer this mail, and we will get you back in.',
      'The app is the quickest way to know that everything is all right.',
    ],
    points: ['Arm and disarm from anywhere', 'See at once what happened', 'Know when the family is home'],
  },
  [VideoDoorbell]: {
    name: 'Video Doorbell',
    title: 'See who is at the door',
    preview: 'A video doorbell answers, wherever you are.',
    body: [
      'With a video doorbell you see and speak with whoever stands at your door, from the next room or from the other side of the country.',
      'It joins the system you have, and shows in your Hearthview app.',
    ],
    points: ['Never miss a parcel', 'Talk to visitors while you are out', 'Look back at who came by'],
  },
  [VideoCameras]: {
    name: 'Video Cameras',
    title: 'Keep an eye on what matters',
    preview: 'Cameras that show you home and business at any time.',
    body: [
      'Add cameras to your security system, and look in whenever you like: live, or at what was recorded.',
      'Indoors and outdoors, by day and by night, all in the Hearthview app.',
    ],
    points: ['Look in on pets and children', 'See why an alarm went off', 'Keep recordings for when you need them'],
  },
  [UserCodeManagment]: {
    name: 'User Code Management',
    title: 'Keys get lost. Codes don’t.',
    preview: 'Give everybody a code of their own, and take it back at any time.',
    body: [
      'Keys can be lost or copied. A user code is the smarter way to let people in, at the office and at home.',
      'You make, change and delete codes yourself in the Hearthview app, without waiting for anybody.',
    ],
    points: ['A code for each person', 'Codes that work only on certain days', 'See who came in, and when'],
  },
  [SensorActivity]: {
    name: 'Sensor Activity',
    title: 'Know that the day began as always',
    preview: 'Sensor Activity tells you when something is out of the ordinary.',
    body: [
      'Sensor Activity uses the sensors that you have. It tells you when a door was opened, or when nothing has moved for too long.',
      'So you know that your parents are up, or that the medicine cabinet stayed closed.',
    ],
    points: ['No new devices', 'You choose what is worth a message', 'Peace of mind for the whole family'],
  },
  [VideoVerification]: {
    name: 'Central Station Video Verification',
    title: 'Faster help when it counts',
    preview: 'Our central station sees what your cameras see in an alarm.',
    body: [
      'With video verification our central station can look at your cameras when an alarm goes off, and only then.',
      'Operators see at once whether it is real, and tell the police what is happening.',
    ],
    points: ['Fewer false alarms', 'Better information for those who help', 'Private at any other time'],
  },
} as const satisfies Record<CampaignType, Words>;

/** The path of the picture at the head of a mail, on the image service. */
export const campaignPicture = (type: CampaignType): string => `/Uploads/Campaigns/${type}.png`;

/**
 * Everything is optional, so a page can be made for a dealer with gaps in its data. The fields are
 * the ones that the foot of the mail shows.
 */
type Sender = Partial<
  Pick<
    Dealer,
    'name' | 'website' | 'website_logo' | 'email' | 'phone_1' | 'address_1' | 'city' | 'state' | 'postal_code'
  >
>;

/**
 * Leaves out null, undefined and empty parts, so a separator stands only between parts that exist.
 * Calls can be nested, as an inner call without parts gives an empty string, which the outer one
 * drops in turn.
 */
const joined = (between: string, ...parts: readonly (string | null | undefined)[]) =>
  parts.filter(Boolean).join(between);

/**
 * The mail of a campaign as an HTML page, in the dealer's name. Mail programs only support tables and inline styles.
 */
export function campaignMail(type: CampaignType, dealer: Sender, imageUrl: string = PROPS.imageApiUrl): string {
  const { title, preview, body, points } = CAMPAIGN_MAILS[type];
  const { name, website, website_logo, email, phone_1, address_1, city, state, postal_code } = dealer;
  // Already escaped here, as it goes into the page as it is, either as the logo's `alt` or as bold
  // text. Escaping it again would show entities to the reader.
  const sender = escapeMarkup(name ?? '');
  // Still unescaped; that happens where the lines are written into the page. With phone 555,
  // address 1 Main St, city Salem, state OR and postal code 97301, the second line is "555 | 1
  // Main St, Salem OR, 97301". With only city and state it is "Salem OR".
  const contact = [
    joined(' | ', website, email),
    joined(' | ', phone_1, joined(', ', address_1, joined(' ', city, state), postal_code)),
  ];
  const paragraph = (text: string) => `<p style="margin:0 0 16px">${escapeMarkup(text)}</p>`;
  // The hidden block comes first in the body because mailboxes take their preview from the first
  // text they find. The picture's path begins with a slash, so `imageUrl` should not end with one.
  // A dealer without a logo, or with an empty one, gets its name in bold instead.
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${escapeMarkup(title)}</title></head>
<body style="margin:0;background:#eef1f4;font-family:Arial,Helvetica,sans-serif;font-size:16px;line-height:1.5;color:#26313d">
<div style="display:none;max-height:0;overflow:hidden">${escapeMarkup(preview)}</div>
<table role="presentation" width="100%" cellspacing="0" cellpadding="0"><tr><td align="center" style="padding:24px 12px">
<table role="presentation" width="100%" cellspacing="0" cellpadding="0" style="max-width:600px;background:#fff">
<tr><td><img src="${escapeMarkup(imageUrl + campaignPicture(type))}" alt="" width="600" style="display:block;width:100%;height:auto"></td></tr>
<tr><td style="padding:32px 32px 16px">
<h1 style="margin:0 0 16px;font-size:26px;line-height:1.25">${escapeMarkup(title)}</h1>
${body.map(paragraph).join('\n')}
<ul style="margin:0 0 16px;padding-left:20px">${points.map((point) => `<li>${escapeMarkup(point)}</li>`).join('')}</ul>
${paragraph('Interested? Call us or answer this mail.')}
</td></tr>
<tr><td align="center" style="padding:24px 32px;background:#26313d;color:#dfe5eb;font-size:13px">
${website_logo ? `<img src="${escapeMarkup(website_logo)}" alt="${sender}" height="50" style="height:50px;margin-bottom:8px;padding:8px 12px;border-radius:4px;background:#fff">` : `<strong>${sender}</strong>`}
${contact.map((line) => `<div>${escapeMarkup(line)}</div>`).join('\n')}
</td></tr>
</table>
</td></tr></table>
</body>
</html>`;
}
