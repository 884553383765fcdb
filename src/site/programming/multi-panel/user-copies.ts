import { askOnArrival } from '@/common/forms/ask-on-arrival';
import { untilArrived } from '@/common/forms/failed-saves';
import { firstFew } from '@/common/lib/first-few';
import { wait } from '@/common/lib/wait';
import { lastRead } from '@/common/lib/record-edits';
import { isLargePanel } from '@/common/config/panel-models';
import { findItem } from '@/common/programming/compare';
import { itemsOf } from '@/common/programming/concepts';
import { askForUsers } from '@/common/programming/identity/at-the-panel';
import { askForHolders, lossesOf } from '@/common/programming/identity/holders';
import { isSame } from '@/common/programming/identity/whereabouts';
import { nameIn } from '@/common/programming/item-keys';
import {
  judge,
  leftOutText,
  type PanelFilter,
  type PanelOptions,
  reachable,
} from '@/common/programming/multi-panel/choices';
import { userJob } from '@/common/programming/multi-panel/copy-jobs';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { PATIENCE, turnOf } from '@/common/programming/multi-panel/pending-jobs';
import type { Item } from '@/common/programming/types';
import { SLOTS } from '@/common/programming/user-codes/user-code';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { Popups, whileAsking } from '@/common/ui/popups';
import { computed, reactive, ref, watch } from 'vue';
import { useProgrammingSession } from '../session/session';
import { accessConcept } from './access';
import { type Change, type Order, useCopies } from './copies';
import { choiceOn, choicesOn, type Edited, meantOn, type Plan, planOn } from './plan';
import { readAnew } from './same-number';

/** Where somebody with this user's name keeps a code. Knows only the lists of users that were read. */
export function tellStaying(user: Item, panels: readonly OfferedPanel[], deleted: readonly Order[]): string {
  const isDeleted = (panel: OfferedPanel, one: Item) =>
    deleted.some((order) => order.panel === panel && findItem([one], 'number', order.number));
  const places = panels.flatMap((panel) =>
    (panel.templateSystem || !nameIn(user) ? [] : (itemsOf(panel, 'user_codes') ?? []))
      .filter((one) => isSame(user, one) && !isDeleted(panel, one))
      .map(({ number }) => `${panel.name} (${number})`),
  );
  return places.length ? `${nameIn(user)} keeps a code on ${firstFew(places)}.` : '';
}

/** The systems that get a user code. `user` returns the user in the editor. */
export function useUserCopies(user: () => Item | undefined, isNew: boolean) {
  const { entry, panel: thisPanel } = useProgrammingSession();
  const copies = useCopies('User Code', 'getPanelsWithOdata');
  const isLarge = isLargePanel(entry);
  const concept = accessConcept(entry);
  /** Whether each system gives the new user its own next free number. */
  const nextManUp = ref(isNew);

  /** What the user was called since the editor was opened: a colleague may rename them here. */
  const formerNames = new Set<string>();
  /** The systems to which somebody who was only edited here is to be added. */
  const added = reactive(new Set<number>());
  function edited(): Edited {
    const before = isNew ? undefined : lastRead(user() ?? {});
    if (before) formerNames.add(nameIn(before));
    return {
      panel: thisPanel,
      user: user() ?? {},
      before,
      formerNames: [...formerNames],
      added,
      hasFreeNumber: nextManUp.value,
    };
  }

  const options = computed<PanelOptions>(() => ({
    nestedList: {
      property: concept,
      field: 'number',
      selectionLimit: SLOTS.length,
      displayTemplate: '{{ number }} - {{ name }}',
      isFor: ({ templateSystem, arming_system }) => !templateSystem && (isLarge || arming_system === 'AREA'),
      isClosed: !isNew,
      empty: isLarge ? 'no profiles' : 'no areas',
      async read(panel, why) {
        if ((why === 'ticked' || !panel[concept]) && !panel.isBusy(concept))
          await named('Error getting programming info', panel.fetch(concept));
      },
      lockedBy: ({ linked_profile_id }) =>
        linked_profile_id ? 'This profile can only be added through Hearthview Access' : undefined,
    },
    target: {
      reads: ['user_codes'],
      tell(panel) {
        if (panel.isBusy('user_codes')) return { text: `Waiting for the users of ${panel.name}...`, problems: [] };
        const { text = 'Reading who is there...', problems } = planOn(panel, edited());
        return { text, problems };
      },
      choices: (panel) => choicesOn(panel, edited()),
      chosen: (panel) => choiceOn(panel, edited()),
    },
  }));
  const filters: PanelFilter[] = [
    { field: 'ITEM.hardware_family', operator: '==', value: entry.hardware_family, action: 'hide' },
  ];

  const others = (to: readonly OfferedPanel[]) => to.filter(({ templateSystem }) => !templateSystem);
  watch(
    () => others(copies.selected ?? []),
    (now, before) => {
      for (const panel of before) if (!now.includes(panel)) added.delete(panel.id);
    },
  );
  async function readUsers(to: readonly OfferedPanel[]): Promise<void> {
    /** Names the panel if it doesn't answer. */
    async function ask(panel: OfferedPanel): Promise<string[]> {
      await readAnew([panel], 'user_codes');
      const isSilent = wait(PATIENCE).then(() => Promise.reject(new Error('It does not answer')));
      return Promise.race([askForUsers(panel), isSilent]).then(
        () => [],
        () => [panel.name],
      );
    }
    const silent = (await Promise.all(others(to).map(ask))).flat();
    // Somebody else may have the number by now. Who is new there gets a free one.
    if (silent.length && !isNew)
      throw refusal(
        `Nothing about ${nameIn(edited().before!) || 'the user'} was sent, as nobody knows who has which number there: ${firstFew(silent)} did not answer. Untick what does not answer, or try again later.`,
      );
  }
  /**
   * Reads anew who is on these systems, and asks `own` about this one. Throws if `tell` then says something else than the
   * user saw, unless `mayChange`. It returns nothing for what the user hears anyway, and as long as it is not known.
   */
  async function mustStay(
    to: readonly OfferedPanel[],
    tell: (panel: OfferedPanel) => string | undefined,
    own: () => Promise<unknown>,
    mayChange = false,
  ): Promise<void> {
    const before = new Map((mayChange ? [] : others(to)).map((panel) => [panel, tell(panel)]));
    await Promise.all([own(), readUsers(to), readAnew(others(to), concept)]);
    const news = [...before].flatMap(([panel, text]) => {
      const now = tell(panel);
      return text === undefined || now === undefined || text === now ? [] : `${panel.name}: ${now}`;
    });
    if (news.length)
      throw refusal(`Nothing was sent, as this has changed meanwhile. ${news.join('. ')}. Try again if that is right.`);
  }
  /** Whether to add the user to systems where they are not. By default these are left out. */
  async function mayAdd(missing: readonly OfferedPanel[]): Promise<boolean> {
    const name = nameIn(edited().before!) || 'The User';
    await untilArrived();
    const choice = await whileAsking(
      Popups.choose(`${name} Is Not on ${firstFew(missing.map((panel) => panel.name))}`, [
        { label: missing.length > 1 ? 'Leave out these systems' : 'Leave out this system', value: false },
        { label: `Add ${name} there`, value: true },
      ]),
    );
    if (choice === undefined) throw 'USER_CANCELLED';
    for (const panel of missing) {
      if (choice) added.add(panel.id);
      else panel.selected = false;
    }
    return choice;
  }

  /** The systems of which the form did not know yet who is there when it was sent. */
  let unread = new Set<OfferedPanel>();
  async function ordersFor(
    to: readonly OfferedPanel[],
    readAgain: () => Promise<void>,
    hasWaited = false,
  ): Promise<Order[]> {
    /** `asksNext` tells whether a question about those who are missing somewhere follows. */
    async function plan(asksNext = false, mayChange = false): Promise<Plan[]> {
      function tell(panel: OfferedPanel): string | undefined {
        const { text, problems, isMissing } = planOn(panel, edited());
        return problems.length || (isMissing && asksNext) ? undefined : text;
      }
      await mustStay(to, tell, readAgain, mayChange);
      const made = to.map((panel) => planOn(panel, edited()));
      const problems = made.flatMap(({ panel, problems: all }) => all.map((problem) => `${panel.name}: ${problem}`));
      if (problems.length) throw refusal(problems.join(' '));
      return made;
    }
    const isActive = user()!.active !== 'N'; // nobody adds people who can't open anything
    let plans = await plan(isActive, hasWaited);
    const absent = plans.filter(({ isMissing }) => isMissing);
    // Who is shut out could still get in there, under another name.
    const untold = isActive ? [] : absent.filter(({ panel }) => unread.has(panel));
    for (const { panel, text } of untold)
      alerts.push({ type: 'warning', title: panel.name, text: `${text}, so nothing was changed there`, stays: true });
    const missing = isActive ? absent.map(({ panel }) => panel) : [];
    if (missing.length)
      return ordersFor((await mayAdd(missing)) ? to : to.filter((panel) => !missing.includes(panel)), readAgain);
    const doubts = plans.flatMap(({ doubt }) => doubt || []);
    if (doubts.length) {
      const title = `Other ${isLarge ? 'Profiles' : 'Areas'} There`;
      if (!(await askOnArrival(title, doubts.join(' '), 'Send'))) throw 'USER_CANCELLED';
      plans = await plan(); // the question may have been open for long
    }
    for (const one of plans) if (one.verb === 'ADD' && (await askForFobs(one))) plans = await plan();
    return plans.flatMap(({ panel, verb, number, data }) =>
      verb ? { panel, verb, number, data: { user_code: data } } : [],
    );
  }
  /** Key fobs keep the number of a deleted user, and the next one with this number gets them. */
  async function askForFobs({ panel, data }: Plan): Promise<boolean> {
    const of = panel.templateSystem ? thisPanel : panel;
    const taken = new Set((itemsOf(of, 'user_codes') ?? []).map(({ number }) => Number(number)));
    const free = Array.from({ length: taken.size + 1 }, (_, place) => place + 1).find((number) => !taken.has(number));
    return askForHolders(
      of,
      'user_codes',
      [{ number: (data.number as string | undefined) ?? free, name: data.name }],
      panel.name,
    );
  }

  // Deletions

  /** The numbers that the user has on the chosen systems. */
  function deletions(to: readonly OfferedPanel[]): Order[] {
    return to.flatMap((panel): Order[] => {
      if (panel.templateSystem) return [{ panel, verb: 'DELETE', number: user()!.number }];
      const meant = meantOn(panel, edited());
      if (meant.is === 'unclear') throw refusal(`${panel.name}: Choose who is meant.`);
      return meant.is === 'there' ? [{ panel, verb: 'DELETE', number: meant.user.number }] : [];
    });
  }
  async function tellLosses({ panel, number }: Order): Promise<string> {
    const of = panel.templateSystem ? thisPanel : panel;
    const losses = await lossesOf(
      of,
      'user_codes',
      findItem(itemsOf(of, 'user_codes'), 'number', number) ?? { number },
    );
    return losses && `${panel.name}: ${losses}`;
  }

  return reactive({
    copies,
    options,
    filters,
    nextManUp,
    /** Where the user stays if they are deleted on this panel alone. Who has a card can't be deleted elsewhere from here. */
    tellOtherNumbers(hasCard: boolean): string {
      const all = copies.systems.value ?? [];
      const { before = {} } = edited();
      const staying = tellStaying(before, all, []);
      const offered = reachable(all.map((panel) => judge(panel, filters))).filter(
        ({ isShown, lock }) => isShown && !lock,
      );
      return (
        staying ||
        (offered.length > 1 && !hasCard
          ? `Tick other systems to delete ${nameIn(before) || 'the user'} there, too.`
          : '')
      );
    },
    /** Sends the user as the editor shows it. `own` sends it to this panel alone. */
    async send(own: Change['own'], readAgain: () => Promise<void>): Promise<void> {
      unread = new Set(others(copies.selected ?? []).filter((panel) => planOn(panel, edited()).text === undefined));
      const item = { name: user()!.name, number: nextManUp.value ? undefined : user()!.number, isNew };
      await copies.deliver({
        list: 'user_codes',
        job: userJob(entry, isNew ? 'ADD' : 'UPDATE'),
        item,
        own,
        former: edited().before && { name: edited().before!.name },
        ordersFor: (to, hasWaited) => ordersFor(to, readAgain, hasWaited),
      });
    },
    /** Changes the user on this panel alone, whatever systems are chosen. Cards can't be copied. */
    changeHere: (own: Change['own']): Promise<void> => own(turnOf(thisPanel, 'user_codes', user()!)),
    /**
     * Deletes the user on all chosen systems, whatever number they have there, after a question that names them.
     * `mustStillBeHere` reads them again, and throws if that is somebody else by now.
     */
    async destroy(own: Change['own'], mustStillBeHere: () => Promise<void>): Promise<void> {
      const { several } = copies;
      const { before = {} } = edited();
      const item = { name: before.name, number: user()!.number };
      const who = nameIn(before) || 'The user';
      /** An order that has just arrived may have renamed them. */
      function tellDeletion(panel: OfferedPanel): string | undefined {
        const meant = meantOn(panel, edited());
        if (meant.is === 'new') return `${who} is not there`;
        return meant.is === 'there' ? `${who} (${meant.user.number})` : undefined;
      }
      async function ask(): Promise<void> {
        await Promise.all([mustStillBeHere(), readUsers(several)]);
        const orders = deletions(several);
        /** Names them if they have another name there. */
        function tellWhere({ panel, number }: Order): string {
          const there = findItem(panel.templateSystem ? [] : itemsOf(panel, 'user_codes'), 'number', number);
          return `${panel.name} (${there && !isSame(there, { name: before.name }) ? `${nameIn(there)} ` : ''}${number})`;
        }
        const where = orders.map(tellWhere).join(', ');
        const without = several.filter((panel) => !orders.some((order) => order.panel === panel));
        const losses = await Promise.all(orders.map(tellLosses));
        const leftOut = leftOutText((copies.systems.value ?? []).map((panel) => judge(panel, filters)));
        const staying = tellStaying(before, copies.systems.value ?? [], orders);
        const words = [
          `${nameIn(before) || 'This user'} is deleted on ${where}.`,
          without.length && `Not there: ${without.map(({ name }) => name).join(', ')}.`,
          ...losses,
          staying,
          leftOut,
        ];
        if (!(await askOnArrival('Delete User', words.filter(Boolean).join(' '), 'Delete', { danger: true })))
          throw 'USER_CANCELLED';
      }
      let isAsked = false;
      await copies.deliver({
        list: 'user_codes',
        job: userJob(entry, 'DELETE'),
        item,
        own,
        async ordersFor(to) {
          if (!isAsked) await ask(); // only now everybody has the name that this user gave them before
          isAsked = true;
          await mustStay(to, tellDeletion, mustStillBeHere);
          return deletions(to);
        },
      });
    },
  });
}
export type UserCopies = ReturnType<typeof useUserCopies>;
