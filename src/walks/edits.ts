import { forgetUser } from '@/common/lib/service';
import { type List, whatOthersDo } from './others';
import { openPage, PAGES } from './pages';
import { type Fields, joined } from './programming';
import type { Walk } from './walk';

type PageName = keyof typeof PAGES;
type Page = NonNullable<Awaited<ReturnType<typeof openPage>>>;

/** The texts on each page: the field of the panel, and its label. */
const TEXTS = {
  user_codes: { code: 'User Code', name: 'User Name' },
  profiles: { name: 'Profile Name' },
  time_schedules: { name: 'Schedule Name' },
} as const;
/** What can be ticked there, and the field that holds it. */
export const TICKS = {
  user_codes: { of: 'profiles', field: 'profiles' },
  profiles: { of: 'time_schedules', field: 'accessible_schedules' },
  time_schedules: { of: 'device_informations', field: 'door_ids' },
} as const;

/** Types something into an open page, or ticks `what`. Returns what that gives to whom the page is about. */
export async function change(
  { id, ledger, note, pick, newName, newCode }: Walk,
  page: Page,
  list: keyof typeof TICKS,
  name: string,
  what?: string,
): Promise<Fields | undefined> {
  if (what) {
    note(`   ticks ${what}`);
    const { field } = TICKS[list];
    const had = (ledger.of(id).get(`${list} ${name}`)?.[field] ?? '').split(', ');
    const gets = had.includes(what) ? had.filter((one) => one !== what) : [...had, what];
    return (await page.tick(what)) ? { [field]: joined(gets) } : undefined;
  }
  const [field, label] = pick(Object.entries(TEXTS[list]));
  const text = field === 'code' ? newCode() : newName('');
  note(`   types the ${label} ${text}`);
  return (await page.type(label, text)) ? { [field]: text } : undefined;
}

/** Somebody edits a person or thing on its own page, and a lot can happen until that is sent. */
export async function editOnPage(walk: Walk): Promise<void> {
  const { id, ledger, chance, pick, note } = walk;
  const namesOf = (list: List) => ledger.names(id, list);
  const filled = (Object.keys(PAGES) as PageName[]).filter((one) => namesOf(PAGES[one].list).length);
  if (!filled.length) return;
  const pageName = pick(filled);
  const { list } = PAGES[pageName];
  const name = pick(namesOf(list));
  const { of } = TICKS[list];
  const ticked = chance() < 0.4 ? pick(namesOf(of)) : undefined;

  /** What others do with whom this is about, or with what is ticked. */
  const happens = ticked && chance() < 0.5 ? whatOthersDo(walk, of, ticked) : whatOthersDo(walk, list, name);
  const when = pick(['before', 'while the page is open', 'during a question', 'between two sessions']);
  if (when === 'before') await happens();

  note(`${name} is opened on ${pageName}`);
  const page = await openPage(walk, PAGES[pageName], name);
  const gets = page && (await change(walk, page, list, name, ticked));
  if (!gets) return page?.close();

  if (when === 'while the page is open') await happens();
  if (when === 'during a question') walk.duringNextQuestion(happens);
  if (when === 'between two sessions') {
    note('   the session ends');
    await page.signInAgain(happens);
    note('   the same user signs in again');
  }
  if (page.isOpen()) {
    note('   presses "Send"');
    await page.press('Send');
  }
  if (page.isOpen()) for (const text of page.complaints()) ledger.tell(`${name}: ${text}`);
  else ledger.wish({ id, list, name, gets });
  note(page.isOpen() ? '   it did not go: gives up' : '   the page closes, as all was sent');
  page.close();
  forgetUser(); // the next step may be somebody else's
}
