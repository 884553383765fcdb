import type { World } from '../../cloud/core/world';
import { systems } from '../../cloud/world/systems/systems';
import { type Fields, joined, type Programming, programmingOf } from './programming';
import { hasWord, isNamedIn, lackingIn, nameIn, speaksOfOthers } from './told';

// The promise: a panel gets what its users edited, for the person or thing that they edited, and nothing else; what
// couldn't go is told by name. Nobody is told that something is missing which is there. This file is the judge.

/** What somebody meant to happen on a panel. */
export interface Wish {
  readonly id: number;
  readonly list: string;
  /** Who or what is meant. Never a number, as others can get it. Empty if there is only one, like the system options. */
  readonly name: string;
  /** What they get. Somebody who isn't there yet is added. Without it they are deleted. */
  readonly gets?: Fields;
}

/** What a panel will hold if these wishes come true. Of somebody new only that is known which they were given. */
function fulfil(before: Programming, wishes: readonly Wish[]): Programming {
  const wished = new Map(before);
  for (const { list, name, gets } of wishes) {
    const call = (one: string) => `${list} ${one}`.trim();
    const had = wished.get(call(name));
    wished.delete(call(name));
    if (gets) wished.set(call(gets.name ?? name), { ...had, ...gets });
  }
  return wished;
}

interface Difference {
  /** Who has something that was not wished, or is there, or is missing. */
  readonly who: string;
  readonly what: string;
  /** What they have instead. It can be the name of something else. */
  readonly has?: string;
}
/** Where a panel is not as it was wished. */
function compare(wished: Programming, is: Programming, nowCalled: (name: string) => string): Difference[] {
  const call = (names: string) => joined(names.split(', ').map(nowCalled));
  return [...new Set([...wished.keys(), ...is.keys()])].flatMap((who): Difference[] => {
    const [wish, has] = [wished.get(who), is.get(who)];
    if (!has) return [{ who, what: 'is missing' }];
    if (!wish) return [{ who, what: 'is there, and nobody wanted that' }];
    const wrong = Object.keys(wish).filter((field) => field in has && call(wish[field]) !== call(has[field]));
    return wrong.map((field) => ({
      who,
      what: `has the ${field} "${has[field]}" instead of "${wish[field]}"`,
      has: has[field],
    }));
  });
}

/** Knows what some panels hold, what was meant to change in them, and what people were told. */
export function openLedger(world: World, first: readonly number[]) {
  const ids = [...first];
  const known = new Map<number, Programming>();
  let wishes: Wish[] = [];
  /** What they have typed, and the program counts as unsent. */
  let unsent: Wish[] = [];
  let told: string[] = [];
  /** What should have been there earlier. */
  let late: string[] = [];
  /** Only this user changes anything until the next look. */
  let isAlone = false;
  /** What they read about others nevertheless. */
  let untrueNews: string[] = [];
  /** What was there when somebody read that it is not, or that a change of it is not. */
  let denied: { readonly id: number; readonly who: string; readonly has: Fields; readonly text: string }[] = [];
  /** What was renamed on each panel, by the old name. What was deleted has no name any more. */
  const renamedOn = new Map(ids.map((id) => [id, new Map<string, string>()]));
  function rename(id: number, before: string, now: string): void {
    renamedOn.get(id)!.delete(now);
    renamedOn.get(id)!.set(before, now);
  }
  /** The last name of who or what had this one. */
  function lastName(id: number, name: string): string {
    const next = renamedOn.get(id)!.get(name);
    return next ? lastName(id, next) : name;
  }
  function nowCalled(id: number, name: string): string {
    const last = lastName(id, name);
    return renamedOn.get(id)!.get(last) ?? last;
  }
  /** Who has ever had a code. */
  const owners = new Map<string, Set<string>>();
  const own = (code: string, name: string) => void owners.set(code, new Set(owners.get(code)).add(name));

  /** Notes whose codes these are. */
  function meet(id: number): Programming {
    const held = programmingOf(world, id);
    for (const { name, code } of held.values()) {
      renamedOn.get(id)!.delete(name);
      if (code) own(code, name);
    }
    return held;
  }
  /** What the panels hold now is right: others did it at the keypad, or by calls of their own. */
  function accept(lists = /^/): void {
    for (const id of ids) {
      const before = [...(known.get(id) ?? [])].filter(([who]) => !lists.test(who));
      known.set(id, new Map([...before, ...[...meet(id)].filter(([who]) => lists.test(who))]));
    }
  }
  accept();

  function judgePanel(id: number): string[] {
    const mine = wishes.filter((wish) => wish.id === id);
    for (const { name, gets } of mine) {
      if (!gets || (gets.name && gets.name !== name)) rename(id, name, gets?.name ?? '');
      if (gets?.code) own(gets.code, name);
    }
    const is = programmingOf(world, id);
    const called = (name: string) => nowCalled(id, name);
    const isSame = (one: string, other: string) => lastName(id, one) === lastName(id, other);
    const isTold = (name: string) => {
      const calls = [name, ...[...renamedOn.get(id)!].flat().filter((one) => one && isSame(one, name))];
      return told.some((text) => calls.some((call) => hasWord(text, call)));
    };
    /** A number alone is in many messages: "Cabin 1" is no schedule. */
    const isCalled = (who: string) =>
      /^\d+$/.test(nameIn(who)) ? told.some((text) => isNamedIn(text, who)) : isTold(nameIn(who));
    const names = new Set([...is.values()].map(({ name }) => name));
    const untold = compare(fulfil(known.get(id)!, mine), is, called).filter(
      ({ who, has = '' }) => !(isCalled(who) || has.split(', ').some((one) => names.has(one) && isTold(one))),
    );
    // Nothing that is told makes this right.
    const strangers = [...is].filter(
      ([, { name, code }]) => owners.has(code) && ![...owners.get(code)!].some((owner) => isSame(owner, name)),
    );
    // It may be right by now, but it was to be true when they read it.
    const meant = fulfil(known.get(id)!, [...unsent.filter((wish) => wish.id === id), ...mine]);
    const untrue = denied.filter(({ id: place, who, has }) => {
      const wish = place === id && meant.get(who);
      return wish && !compare(new Map([[who, wish]]), new Map([[who, has]]), called).length;
    });
    return [
      ...untrue.map(({ who, text }) => `${who} was there, as it was meant, when somebody read "${text}"`),
      ...untold.map(({ who, what }) => `${who} ${what}`),
      ...strangers.map(([who, { code }]) => `${who} has the code of ${[...owners.get(code)!].join(' or ')}`),
    ];
  }

  return {
    accept,
    /** One more system. Its panel has what it came with. */
    begin(id: number): void {
      ids.push(id);
      renamedOn.set(id, new Map());
      known.set(id, meet(id));
    },
    /** Another panel has taken the place of this one. It has people of its own. */
    meet,
    /** A panel is to be as it was, whatever was meant since. */
    recall(id: number, earlier: Programming): void {
      known.set(id, earlier);
      wishes = wishes.filter((wish) => wish.id !== id);
    },
    /** Others have given somebody or something another name. */
    rename,
    /** What the panel held at the last look. */
    of: (id: number): Programming => known.get(id)!,
    names: (id: number, list: string): string[] =>
      [...known.get(id)!].flatMap(([who, { name }]) => (who.startsWith(`${list} `) && name) || []),
    wish(...more: readonly Wish[]): void {
      wishes.push(...more.map((wish) => ({ ...wish, name: nowCalled(wish.id, wish.name) || wish.name })));
    },
    /** This must be there by now, whatever else is still on its way. */
    expectNow({ id, list, name, gets }: Wish): void {
      const has = programmingOf(world, id).get(`${list} ${gets?.name ?? name}`);
      const isThere = gets ? Object.entries(gets).every(([field, value]) => has?.[field] === value) : !has;
      if (!isThere) late.push(`${id}: the change of ${list} ${name} was held up`);
    },
    /** Somebody has typed this, and it didn't go. */
    noteUnsent: (wish: Wish): void => void unsent.push(wish),
    /** From now to the next look only this user changes anything. News of others are untrue then, and excuse nothing. */
    expectNobodyElse(): void {
      isAlone = true;
    },
    /** The user has read this message, question or refusal. */
    tell(text: string): void {
      (isAlone && speaksOfOthers(text) ? untrueNews : told).push(text);
      const lacking = lackingIn(text);
      if (!lacking) return;
      const named = ids.filter((id) => hasWord(text, world.of(systems).get(id)!.name!));
      for (const id of named.length ? named : ids.slice(0, 1))
        for (const [who, has] of programmingOf(world, id))
          if (isNamedIn(lacking, who)) denied.push({ id, who, has, text });
    },

    /** Compares the panels with what was meant, and returns what breaks the promise. Then a new page begins. */
    judge(): { readonly wrong: readonly string[]; readonly told: readonly string[] } {
      const wrong = ids.flatMap((id) => judgePanel(id).map((fault) => `${id}: ${fault}`));
      const page = { wrong: [...late, ...wrong], told: [...told, ...untrueNews] };
      [wishes, unsent, told, untrueNews, late, denied, isAlone] = [[], [], [], [], [], [], false];
      accept();
      return page;
    },
  };
}
