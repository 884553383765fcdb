import type { Id } from '@/common/api/odata';
import { isLargePanel } from '@/common/config/panel-models';
import { copy, isBlank } from '@/common/lib/model';
import { saysSame } from '@/common/lib/record-edits';
import { isFromVersion } from '@/common/programming/capabilities';
import { withoutMarks } from '@/common/programming/compare';
import { itemsOf } from '@/common/programming/concepts';
import { findElsewhere } from '@/common/programming/identity/whereabouts';
import { nameIn } from '@/common/programming/item-keys';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { hasCard } from '@/common/programming/user-codes/edit';
import { SLOTS } from '@/common/programming/user-codes/user-code';
import { accessFor } from './access';

// A change of a user for several systems is an edit of the same person there, whatever number they have. Who isn't there
// is new there, and only then gets a whole record.

/** The user in the editor. */
export interface Edited {
  readonly panel: Panel;
  readonly user: Item;
  /** As the panel has them. Without it they are new. */
  readonly before?: Item;
  /** A new user gets the next free number of each system. */
  readonly hasFreeNumber: boolean;
}

/** Who is meant on another system. */
type Meant =
  | { readonly is: 'unread' }
  | { readonly is: 'there'; readonly user: Item }
  | { readonly is: 'new' }
  /** Several could be meant, and the user must choose. */
  | { readonly is: 'unclear' };

/** Stands in `panel.meant` for somebody who is not on that system yet. */
export const SOMEBODY_NEW = 'new';

/** All who could be this user on another system. */
function namesakes(panel: OfferedPanel, { user, before }: Edited): Item[] {
  const users = itemsOf(panel, 'user_codes') ?? [];
  // A new name may have reached that system before.
  const all = [before, { name: user.name, number: before?.number }].flatMap((known) => {
    const found = known && (before || nameIn(known)) ? findElsewhere(known, users) : undefined;
    return found && 'now' in found ? found.now : [];
  });
  return [...new Set(all)];
}

export function meantOn(panel: OfferedPanel, edited: Edited): Meant {
  if (!itemsOf(panel, 'user_codes') || panel.rest.user_codes) return { is: 'unread' };
  const all = namesakes(panel, edited);
  const chosen = all.find(({ number }) => number === panel.meant) ?? (edited.before && all.length === 1 && all[0]);
  if (panel.meant === SOMEBODY_NEW || !all.length) return { is: 'new' };
  return chosen ? { is: 'there', user: chosen } : { is: 'unclear' };
}

const tellUser = (user: Item) => `${nameIn(user) || 'User'} (${user.number})`;

/** If it isn't clear who is meant, those from whom the user chooses. */
export function choicesOn(panel: OfferedPanel, edited: Edited): { label: string; value: unknown }[] {
  const all = panel.templateSystem ? [] : namesakes(panel, edited);
  if (all.length <= (edited.before ? 1 : 0)) return [];
  return [
    ...all.map((user) => ({ label: tellUser(user), value: user.number })),
    { label: 'Somebody else, who is new there', value: SOMEBODY_NEW },
  ];
}

/** Fields that only make sense together. Who has edited one of them sends all. */
const PARTS: readonly {
  readonly what: string;
  readonly fields: readonly string[];
  readonly isFor?: 'large' | 'small';
}[] = [
  { what: 'name', fields: ['name'] },
  { what: 'code', fields: ['code'] },
  { what: 'PIN', fields: ['user_pin'] },
  { what: 'access', fields: SLOTS, isFor: 'large' },
  { what: 'access', fields: ['areas'], isFor: 'small' },
  { what: 'level', fields: ['user_level', 'arm_only', 'temp'], isFor: 'small' },
  { what: 'dates', fields: ['temp_user', 'start_date', 'temp_date', 'expiretime', 'temp'], isFor: 'large' },
  { what: 'state', fields: ['active'] },
  { what: 'use at locks', fields: ['snd_to_lks'] },
];
const partsFor = (isLarge: boolean) =>
  PARTS.filter(({ isFor }) => isFor === undefined || (isFor === 'large') === isLarge);

/** What was edited. For a new user that is everything that was filled in. */
function editedParts({ panel, user, before = {} }: Edited) {
  const isLarge = panel.isZQ580Family(panel.panel_model);
  return partsFor(isLarge).filter(({ fields }) => fields.some((field) => !saysSame(user[field], before[field])));
}

const pick = (user: Item, fields: readonly string[]): Item =>
  Object.fromEntries(fields.filter((field) => user[field] !== undefined).map((field) => [field, copy(user[field])]));

/** These belong to the user on this panel alone. */
const OWN_FIELDS = ['number', 'credential', 'credential_id', 'stored', 'stl_status', 'user_id'];
function wholeRecord({ user, hasFreeNumber }: Edited): Item {
  const record = Object.entries(copy(withoutMarks(user))).filter(([field]) => !OWN_FIELDS.includes(field));
  return { ...Object.fromEntries(record), ...(user.isNew && !hasFreeNumber && { number: user.number }) };
}

/** What a user can only be with newer firmware. */
const ENDINGS = [
  { what: 'inactive', first: 172, isSo: ({ active }: Item) => active === 'N' },
  { what: 'temporary', first: 191, isSo: ({ temp_user }: Item) => temp_user === 'Y' },
];
/** The code would stay valid there, and nobody would notice. */
const tellEndings = (panel: OfferedPanel, data: Item): string[] =>
  isLargePanel(panel)
    ? ENDINGS.filter(({ first, isSo }) => isSo(data) && !isFromVersion(first, panel.software_version)).map(
        ({ what }) => `The code would stay valid there, as the system knows no ${what} users.`,
      )
    : [];

/** What happens on one system. */
export interface Plan {
  readonly panel: OfferedPanel;
  /** Missing if nothing changes there. */
  readonly verb?: 'ADD' | 'UPDATE';
  readonly number?: Id;
  readonly data: Item;
  /** For the user, before anything is sent. */
  readonly text: string;
  /** Why it can't be sent there. */
  readonly problems: readonly string[];
  /** What the user may not expect. */
  readonly doubt?: string;
}

function planOwn(panel: OfferedPanel, edited: Edited): Plan {
  const { user, before } = edited;
  const fields = editedParts(edited).flatMap((part) => part.fields);
  const data = before ? pick(user, fields) : wholeRecord(edited);
  const verb = !before ? 'ADD' : fields.length ? 'UPDATE' : undefined;
  return { panel, verb, number: before && user.number, data, text: '', problems: tellEndings(panel, data) };
}

export function planOn(panel: OfferedPanel, edited: Edited): Plan {
  if (panel.templateSystem) return planOwn(panel, edited);
  const { user, before } = edited;
  const nothing = { panel, data: {}, problems: [] };
  const meant = meantOn(panel, edited);
  const access = accessFor(edited.panel, panel, user);
  if (meant.is === 'unread' || !access) return { ...nothing, text: 'Reading who is there...' };
  const name = nameIn(user) || 'This user';
  if (meant.is === 'unclear') {
    const text = before ? `Several there are called ${nameIn(before)}.` : `${name} has a code there already.`;
    return { ...nothing, text, problems: ['Choose who is meant.'] };
  }

  const parts = editedParts(edited);
  const isNew = meant.is === 'new';
  const hasAccess = isNew || access.isChosen || parts.some(({ what }) => what === 'access');
  const others = parts.filter(({ what }) => what !== 'access');
  const edits = isNew
    ? wholeRecord(edited)
    : pick(
        user,
        others.flatMap(({ fields }) => fields),
      );
  const data = { ...edits, ...(hasAccess && access.fields) };
  const given = access.names.join(', ') || 'no access';
  const problems = [
    ...tellEndings(panel, data),
    ...(hasAccess && access.missing.length
      ? [`It has no ${access.missing.join(', ')}. Choose what ${name} gets there.`]
      : []),
    ...(isNew && isBlank(data.code) ? ['Type the code again to send it there, as codes are never read.'] : []),
    ...(!isNew && data.code && hasCard(meant.user) ? [`The new code would replace the card of ${name} there.`] : []),
  ];
  const replaced = hasAccess ? access.replaced.join(', ') : '';
  const doubt = replaced && `${panel.name} has no ${replaced}, so ${name} gets ${given} there.`;
  if (isNew) return { panel, verb: 'ADD', data, text: `${name} is new there: ${given}`, problems, doubt };
  const changes = [...others.map(({ what }) => what), ...(hasAccess ? [`access (${given})`] : [])];
  const who = tellUser(meant.user);
  if (!changes.length) return { ...nothing, text: `Nothing changes for ${who}` };
  return {
    panel,
    verb: 'UPDATE',
    number: meant.user.number,
    data,
    text: `${who}: new ${changes.join(', ')}`,
    problems,
    doubt,
  };
}
