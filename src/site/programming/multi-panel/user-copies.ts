import { isLargePanel } from '@/common/config/panel-models';
import { copy, sameId } from '@/common/lib/model';
import { counted } from '@/common/lib/numbers';
import { isFromVersion } from '@/common/programming/capabilities';
import { findItem, withoutMarks } from '@/common/programming/compare';
import { nameIn } from '@/common/programming/item-keys';
import { judge, leftOutText, type PanelFilter, type PanelOptions } from '@/common/programming/multi-panel/choices';
import { userJob } from '@/common/programming/multi-panel/copy-jobs';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { mustNotBePending } from '@/common/programming/multi-panel/pending-jobs';
import type { Item } from '@/common/programming/types';
import { hasCard } from '@/common/programming/user-codes/edit';
import { SLOTS } from '@/common/programming/user-codes/user-code';
import { named, refusal } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { computed, reactive, ref } from 'vue';
import { useProgrammingSession } from '../session/session';
import { useCopies } from './copies';
import { holderOn, tellSameName } from './same-number';

/** The profiles or areas of another system. Undefined until they are read: a list that is on its way is no array yet. */
function accessOn(panel: OfferedPanel): Item[] | undefined {
  const items = isLargePanel(panel) ? panel.profiles : panel.area_informations;
  return Array.isArray(items) ? items : undefined;
}

/** The profiles or areas that the user has chosen for another system. Empty if that system gets those of the editor. */
function choiceOf(panel: OfferedPanel): Item {
  const numbers = (accessOn(panel) ?? []).filter(({ selected }) => selected).map(({ number }) => number);
  if (panel.templateSystem || !numbers.length) return {};
  if (!isLargePanel(panel)) return { areas: numbers.join(',') };
  return Object.fromEntries(SLOTS.map((slot, place) => [slot, numbers[place] ?? '']));
}

/** The profiles or areas that the user gets on another system by the numbers of the editor, with their names there. */
function asHere(panel: OfferedPanel, user: Item): string {
  const numbers = isLargePanel(panel)
    ? SLOTS.map((slot) => user[slot])
    : String((user.areas ?? '') as string).split(',');
  const items = accessOn(panel) ?? [];
  const there = items.filter((item) => numbers.some((number) => number && sameId(number, item.number)));
  const names = there.map((item) => `${item.number} - ${nameIn(item)}`);
  return names.length ? `Without a choice, the same numbers as here: ${names.join(', ')}` : '';
}

/**
 * Whether the user would have no profile or area on another system. Those of the editor are sent by their numbers, which
 * may not exist there.
 */
export function isWithoutAccess(panel: OfferedPanel, user: Item): boolean {
  const isLarge = isLargePanel(panel);
  if (panel.templateSystem || (!isLarge && panel.arming_system !== 'AREA')) return false;
  const { areas = '', ...sent } = { ...user, ...choiceOf(panel) };
  const numbers = isLarge ? SLOTS.map((slot) => sent[slot]) : String(areas as string).split(',');
  const there = accessOn(panel);
  return !numbers.some((number) => number && (!there || findItem(there, 'number', number)));
}

/** What a user can only be with newer firmware: the first version, and what to do for older systems. */
const ENDINGS = [
  { what: 'inactive', first: 172, isSo: ({ active }: Item) => active === 'N', instead: ', and delete the user there' },
  { what: 'temporary', first: 191, isSo: ({ temp_user }: Item) => temp_user === 'Y', instead: '' },
];
/**
 * Throws if the firmware of a system does not know that a user is inactive or temporary. The code would stay valid there,
 * and nobody would notice.
 */
export function mustEndEverywhere(panels: readonly OfferedPanel[], user: Item): void {
  for (const { what, first, isSo, instead } of ENDINGS) {
    const old = panels.filter((panel) => isLargePanel(panel) && !isFromVersion(first, panel.software_version));
    if (!isSo(user) || !old.length) continue;
    const names = old.map(({ name }) => name).join(', ');
    throw refusal(
      `On these systems the code would stay valid, as they know no ${what} users: ${names}. Deselect them${instead}.`,
    );
  }
}

/**
 * Throws if a typed code would replace that of a card, which then opens no door any more. And if there is no code for a
 * system that does not have the user yet, as codes are never read.
 */
export async function mustFitCodes(panels: readonly OfferedPanel[], { code, number }: Item): Promise<void> {
  const others = panels.filter(({ templateSystem }) => !templateSystem);
  const holders = await Promise.all(others.map((panel) => holderOn(panel, 'user_codes', number!)));
  const isWrong = (holder?: Item) => (code ? hasCard(holder ?? {}) : !holder);
  const names = others.filter((_, place) => isWrong(holders[place])).map(({ name }) => name);
  if (!names.length) return;
  const why = code
    ? 'has a card there, which the new code would replace'
    : 'is new there. Type the code again to send it';
  throw refusal(`This user ${why}: ${names.join(', ')}.`);
}

async function read(panel: OfferedPanel, concept: 'profiles' | 'area_informations'): Promise<void> {
  if (!panel.isBusy(concept)) await named('Error getting programming info', panel.fetch(concept));
}

/** The systems that get a user code. Each can have its own profiles or areas. `user` returns the user in the editor. */
export function useUserCopies(user: () => Item | undefined, isNew: boolean) {
  const { entry, panel: thisPanel } = useProgrammingSession();
  const copies = useCopies('User Code', 'getPanelsWithOdata');
  const isLarge = isLargePanel(entry);
  const concept = isLarge ? 'profiles' : 'area_informations';
  /** Whether each system gives the new user its own next free number. */
  const nextManUp = ref(isNew);

  const options = computed<PanelOptions>(() => ({
    nestedList: {
      property: concept,
      field: 'number',
      selectionLimit: SLOTS.length,
      displayTemplate: '{{ number }} - {{ name }}',
      isFor: ({ templateSystem, arming_system }) => !templateSystem && (isLarge || arming_system === 'AREA'),
      empty: isLarge ? 'no profiles' : 'no areas',
      otherwise: (panel) => asHere(panel, user() ?? {}),
      async read(panel, why) {
        if (why === 'ticked' || !panel[concept]) await read(panel, concept);
      },
      lockedBy: ({ linked_profile_id }) =>
        linked_profile_id ? 'This profile can only be added through Hearthview Access' : undefined,
    },
    ...(!nextManUp.value && {
      duplicateCheck: {
        concept: 'user_codes',
        number: user()?.number,
        tell: ({ number, name }) => `User ${number} already exists: ${String((name ?? '') as string)}`,
      },
    }),
  }));
  const filters: PanelFilter[] = [
    { field: 'ITEM.hardware_family', operator: '==', value: entry.hardware_family, action: 'hide' },
  ];

  /** Where the user stays with another number if this one is deleted on the chosen systems. */
  function tellOtherNumbers(): string {
    const stored = findItem(thisPanel.user_codes, 'number', user()?.number);
    return stored ? tellSameName(stored, copies.systems.value ?? [], copies.several) : '';
  }

  return reactive({
    copies,
    tellOtherNumbers,
    options,
    filters,
    nextManUp,
    /** The names of the chosen systems on which the user would have no access. */
    withoutAccess: computed(() =>
      copies.several.filter((panel) => isWithoutAccess(panel, user() ?? {})).map(({ name }) => name),
    ),
    /** Sends the user as the editor shows it. `own` sends it to this panel alone. */
    async send(own: () => Promise<void>, readAgain: () => Promise<void>): Promise<void> {
      const { number } = user()!;
      function dataFor(panel: OfferedPanel): object {
        const { credential: _, ...prepared } = withoutMarks(copy(user()!));
        if (nextManUp.value) delete prepared.number;
        return { user_code: { ...prepared, ...choiceOf(panel) } };
      }
      mustEndEverywhere(copies.several, user()!);
      if (!isNew) await mustFitCodes(copies.several, user()!);
      const job = userJob(entry, isNew ? 'ADD' : 'UPDATE');
      const sent = { own, job, readAgain, dataFor, number, item: user()! };
      return copies.deliver(nextManUp.value ? sent : { ...sent, concept: 'user_codes' });
    },
    /** Changes the user on this panel alone, whatever systems are chosen. Cards can't be copied. */
    async changeHere(change: () => Promise<void>): Promise<void> {
      await mustNotBePending(thisPanel.panel_id!, userJob(entry, 'UPDATE'), user()!.number);
      await change();
    },
    /** On other systems the number may belong to somebody else. So the question names who will be deleted. */
    async mayDestroy(): Promise<boolean> {
      const { several } = copies;
      const holders = await Promise.all(several.map((panel) => holderOn(panel, 'user_codes', user()!.number!)));
      const tell = (holder?: Item) => (holder ? nameIn(holder) || 'without a name' : 'nobody');
      const places = several.map(({ name }, place) => `${name} (${tell(holders[place])})`).join(', ');
      const words = `User ${user()!.number} is deleted on ${counted(several.length, 'system')}: ${places}.`;
      const leftOut = leftOutText((copies.systems.value ?? []).map((panel) => judge(panel, filters)));
      const text = [words, tellOtherNumbers(), leftOut].filter(Boolean).join(' ');
      return Popups.confirm('Delete User', text, 'Delete', { danger: true });
    },
    destroy: (own: () => Promise<void>): Promise<void> =>
      copies.deliver({ own, job: userJob(entry, 'DELETE'), number: user()!.number }),
  });
}
export type UserCopies = ReturnType<typeof useUserCopies>;
