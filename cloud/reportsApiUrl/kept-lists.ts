import type { Question } from './ask';

interface Kept {
  readonly found: object[];
  readonly until: number;
}

/** A page may be asked for again, and several side by side. */
const LIVES = 60_000;
const MOST = 8;

/**
 * Lists whose next pages are still to come. They stay as they were at the first one: no row is missed or comes twice,
 * and a long list is made and sorted once.
 */
const keptLists = () => new Map<string, Kept>();

/** What has no say in which rows a list has, and in which order. */
const OF_ONE_PAGE = ['$skip', '$top', '$count', 'auth_token'];

function nameOf({ caller, url }: Question): string {
  const options = [...url.searchParams].filter(([name]) => !OF_ONE_PAGE.includes(name));
  return JSON.stringify([caller.login.id, url.pathname, options]);
}

/** The list that a next page is of. */
export function keptList(question: Question): object[] | undefined {
  if (!question.url.searchParams.has('$skip')) return undefined;
  const kept = question.world.of(keptLists).get(nameOf(question));
  return kept && kept.until > question.world.clock.now() ? kept.found : undefined;
}

export function keepList(question: Question, found: object[]): void {
  const lists = question.world.of(keptLists);
  const name = nameOf(question);
  lists.delete(name);
  lists.set(name, { found, until: question.world.clock.now() + LIVES });
  if (lists.size > MOST) lists.delete(lists.keys().next().value!);
}
