import type { Id } from '@/common/api/odata';
import { isLargePanel } from '@/common/config/panel-models';
import { copy, isBlank, sameId } from '@/common/lib/model';
import { saysSame } from '@/common/lib/record-edits';
import { isFromVersion } from '@/common/programming/capabilities';
import { itemsOf } from '@/common/programming/concepts';
import { findItem, withoutMarks } from '@/common/programming/compare';
import { findElsewhere, isSame, isUnnamed, mayBeRenamed } from '@/common/programming/identity/whereabouts';
import { nameIn } from '@/common/programming/item-keys';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { hasCard, isTemporaryUser } from '@/common/programming/user-codes/edit';
import { SLOTS } from '@/common/programming/user-codes/user-code';
import { accessFor, hasSameAccess, tellAccess } from './access';

// A change of a user for several systems is an edit of the same person there, whatever number they have. Who isn't there
// is left out, unless the user wants them there, too: only then they get a whole record.

/** The user in the editor. */
export interface Edited {
  readonly panel: Panel;
  readonly user: Item;
  /** As the panel has them. Without it they are new. */
  readonly before?: Item;
  /** The names that they had since the editor was opened. Other systems may still know them by these. */
  readonly formerNames?: readonly string[];
  /** The systems to which they are to be added, though they are not new here. */
  readonly added?: ReadonlySet<unknown>;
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

/**
 * All who could be this user on another system. Who is found only by a former name comes after the `sure` ones: they
 * were either renamed, here or there, or are somebody else. The same holds for people unknown here with a similar name,
 * and for who has the number without a name of their own.
 */
function namesakes(panel: OfferedPanel, { panel: own, user, before, formerNames = [] }: Edited) {
  const users = itemsOf(panel, 'user_codes') ?? [];
  const find = (known: readonly (Item | undefined)[]) =>
    known.flatMap((one) => {
      const found = one && (before || nameIn(one)) ? findElsewhere(one, users) : undefined;
      return found && 'now' in found ? found.now : [];
    });
  const named = (name: unknown): Item => ({ name, number: before?.number });
  const sure = [...new Set(find([before, named(user.name)]))]; // a new name may have reached that system before
  const all = [...new Set([...sure, ...find(formerNames.map(named))])];
  if (all.length || !before) return { sure, all };
  const hasNumber = (one: Item) => sameId(one.number, before.number) && isUnnamed(one);
  /** Whether somebody else here has this name, for each who has it there. */
  function isOther(one: Item): boolean {
    const others = (own.pristine.user_codes ?? []).filter((other) => !sameId(other.number, before!.number));
    const countIn = (list: readonly Item[]) => list.filter((other) => isSame(other, one)).length;
    return countIn(others) >= countIn(users);
  }
  const mayBe = (one: Item) =>
    (hasNumber(one) || mayBeRenamed(one, before) || mayBeRenamed(one, user)) && !isOther(one);
  return { sure, all: users.filter(mayBe) };
}
/** How many of them can be told apart by their name: none if this panel has several of that name itself. */
const mostClear = ({ panel, before }: Edited) =>
  before && (panel.pristine.user_codes ?? []).filter((one) => nameIn(one) && isSame(one, before)).length <= 1 ? 1 : 0;

export const tellUser = (user: Item) => `${nameIn(user) || 'User'} (${user.number})`;

export function meantOn(panel: OfferedPanel, edited: Edited): Meant {
  if (!itemsOf(panel, 'user_codes') || panel.rest.user_codes) return { is: 'unread' };
  if (panel.meant === SOMEBODY_NEW) return { is: 'new' };
  const { all, sure } = namesakes(panel, edited);
  const isClear = all.length <= mostClear(edited) && sure.length === all.length;
  const chosen = all.find((one) => tellUser(one) === panel.meant) ?? (isClear ? all[0] : undefined);
  if (chosen) return { is: 'there', user: chosen };
  // Who only has the same number, and no name, can be chosen, but nobody has to decide about them.
  return all.some((one) => sure.includes(one) || !isUnnamed(one)) ? { is: 'unclear' } : { is: 'new' };
}

/** Which of the choices below holds. */
export function choiceOn(panel: OfferedPanel, edited: Edited): unknown {
  const meant = meantOn(panel, edited);
  return meant.is === 'there' ? tellUser(meant.user) : meant.is === 'new' ? SOMEBODY_NEW : undefined;
}
/** If it isn't clear who is meant, those from whom the user chooses. */
export function choicesOn(panel: OfferedPanel, edited: Edited): { label: string; value: unknown }[] {
  const { all, sure } = namesakes(panel, edited);
  if (panel.templateSystem || (all.length <= mostClear(edited) && sure.length === all.length)) return [];
  return [
    ...all.map((user) => ({
      label: [tellUser(user), tellAccess(panel, user)].filter(Boolean).join(', '),
      value: tellUser(user), // somebody else may get the number
    })),
    { label: `${nameIn(edited.user) || 'This user'} is not there yet`, value: SOMEBODY_NEW },
  ];
}

interface Part {
  /** What the user is told. */
  readonly tell: (user: Item) => string;
  readonly fields: readonly string[];
  readonly isFor?: 'large' | 'small';
  /** The fields only make sense together. Who has edited one of them sends all. */
  readonly isWhole?: boolean;
}
const isOn = (value: unknown) => value === true || value === 'Y';
const PARTS: readonly Part[] = [
  { tell: () => 'new name', fields: ['name'] },
  { tell: () => 'new code', fields: ['code'] },
  { tell: () => 'new PIN', fields: ['user_pin'] },
  { tell: ({ user_level }) => (user_level === '9' ? 'Master' : 'no Master'), fields: ['user_level'], isFor: 'small' },
  {
    tell: ({ arm_only }) => (isOn(arm_only) ? 'can only arm' : 'can also disarm'),
    fields: ['arm_only'],
    isFor: 'small',
  },
  { tell: ({ temp }) => (isOn(temp) ? 'temporary' : 'permanent'), fields: ['temp'], isFor: 'small' },
  {
    tell: (user) => (isTemporaryUser(user) ? 'temporary, with these dates' : 'permanent'),
    fields: ['temp_user', 'start_date', 'temp_date', 'expiretime', 'temp'],
    isFor: 'large',
    isWhole: true,
  },
  { tell: ({ active }) => (active === 'N' ? 'inactive' : 'active'), fields: ['active'] },
  { tell: ({ snd_to_lks }) => (isOn(snd_to_lks) ? 'also for locks' : 'not for locks'), fields: ['snd_to_lks'] },
];
const partsFor = (isLarge: boolean) =>
  PARTS.filter(({ isFor }) => isFor === undefined || (isFor === 'large') === isLarge);

/** What was edited besides access. For a new user that is everything that was filled in. */
function editedParts({ panel, user, before = {} }: Edited): { text: string; fields: readonly string[] }[] {
  const isEdited = (field: string) => !saysSame(user[field], before[field]);
  return partsFor(panel.isZQ580Family(panel.panel_model)).flatMap(({ tell, fields, isWhole }) =>
    fields.some(isEdited) ? { text: tell(user), fields: isWhole ? fields : fields.filter(isEdited) } : [],
  );
}
const ACCESS = [...SLOTS, 'areas'];
const isAccessEdited = ({ panel, user, before = {} }: Edited) =>
  !hasSameAccess(panel.isZQ580Family(panel.panel_model), user, before);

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
/** The code would be valid there, and nobody would notice. */
function tellEndings(panel: OfferedPanel, data: Item, isThere: boolean): string[] {
  if (!isLargePanel(panel)) return [];
  const unknown = ENDINGS.filter(({ first, isSo }) => isSo(data) && !isFromVersion(first, panel.software_version));
  const [stay, then] = isThere ? ['stay', ', and delete the user there'] : ['be', ''];
  return unknown.map(
    ({ what }) => `The code would ${stay} valid there, as the system knows no ${what} users. Untick it${then}.`,
  );
}

/** What happens on one system. */
export interface Plan {
  readonly panel: OfferedPanel;
  /** Missing if nothing changes there. */
  readonly verb?: 'ADD' | 'UPDATE';
  readonly number?: Id;
  readonly data: Item;
  /** For the user, before anything is sent. Missing until it is known who is there. */
  readonly text?: string;
  /** Why it can't be sent there. */
  readonly problems: readonly string[];
  /** What the user may not expect. */
  readonly doubt?: string;
  /** The user is edited, but not there. */
  readonly isMissing?: boolean;
}

function planOwn(panel: OfferedPanel, edited: Edited): Plan {
  const { user, before } = edited;
  const isNew = !before || user.isNew === true; // a colleague may have deleted them
  const fields = [...editedParts(edited).flatMap((part) => part.fields), ...(isAccessEdited(edited) ? ACCESS : [])];
  const data = isNew ? wholeRecord(edited) : pick(user, fields);
  const verb = isNew ? 'ADD' : fields.length ? 'UPDATE' : undefined;
  return {
    panel,
    verb,
    number: isNew ? undefined : user.number,
    data,
    text: '',
    problems: tellEndings(panel, data, !isNew),
  };
}

export function planOn(panel: OfferedPanel, edited: Edited): Plan {
  if (panel.templateSystem) return planOwn(panel, edited);
  const { user, before, hasFreeNumber, added } = edited;
  const nothing = { panel, data: {}, problems: [] };
  const meant = meantOn(panel, edited);
  const known = meant.is === 'there' ? meant.user : undefined;
  const access = accessFor(edited.panel, panel, user, known && before, known);
  if (meant.is === 'unread' || !access) return nothing;
  const name = nameIn(user) || 'This user';
  if (meant.is === 'unclear') {
    const text = before ? `It is not clear who ${nameIn(before)} is there.` : `${name} has a code there already.`;
    return { ...nothing, text, problems: ['Choose who is meant.'] };
  }
  if (before && !known && !added?.has(panel.id))
    return { ...nothing, text: `${nameIn(before) || name} is not there`, isMissing: true };

  const parts = editedParts(edited);
  const hasAccess = !known || access.isChosen || isAccessEdited(edited);
  const edits = known
    ? pick(
        user,
        parts.flatMap(({ fields }) => fields),
      )
    : wholeRecord(edited);
  const data = { ...edits, ...(hasAccess && access.fields) };
  const holder = !known && data.number ? findItem(itemsOf(panel, 'user_codes'), 'number', data.number) : undefined;
  const given = access.names.join(', ') || 'no access';
  const problems = [
    ...tellEndings(panel, data, known !== undefined),
    ...(hasAccess && access.missing.length
      ? [`It has no ${access.missing.join(', ')}. Choose what ${name} gets there.`]
      : []),
    ...(hasAccess && access.isFull ? [`${name} would have more than ${SLOTS.length} profiles there.`] : []),
    ...(!known && isBlank(data.code) ? ['Type the code again to send it there, as codes are never read.'] : []),
    ...(holder && !hasFreeNumber
      ? [`The number ${holder.number} belongs to ${nameIn(holder) || 'somebody'} there.`]
      : []),
    ...(known && data.code && hasCard(known) ? [`The new code would replace the card of ${name} there.`] : []),
  ];
  const replaced = hasAccess ? access.replaced.join(', ') : '';
  const doubt = replaced && `${panel.name} has no ${replaced}, so ${name} gets ${given} there.`;
  if (!known) return { panel, verb: 'ADD', data, text: `${name} is new there: ${given}`, problems, doubt };
  const changes = [
    ...parts.map(({ text }) => text),
    ...(hasAccess ? [access.names.length ? `access to ${given}` : given] : []),
  ];
  const who = tellUser(known);
  if (!changes.length) return { ...nothing, text: `${who} is there` };
  return { panel, verb: 'UPDATE', number: known.number, data, text: `${who}: ${changes.join(', ')}`, problems, doubt };
}
