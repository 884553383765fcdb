import { type Entry, entrySearch } from '@/common/widgets/entries';

const NAME = /[^\s"@<>()[\]\\.,;:]+/.source;
const LOCAL = String.raw`${NAME}(?:\.${NAME})*|"[^\s"]+"`;
const HOST = String.raw`\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,}`;
const EMAIL = new RegExp(`^(?:${LOCAL})@(?:${HOST})$`, 'i');

/** Reports are kept with a blank between their addresses: none may hold one. */
export const isAddress = (text: string): boolean => EMAIL.test(text);

/** People by whatever is known of them, and what was typed, if mail can go there. */
export function recipientSearch(people: readonly Entry<string>[]): (search: string) => readonly Entry<string>[] {
  const find = entrySearch(people);
  return (search) => {
    const typed = search.trim();
    const isNew = isAddress(typed) && !people.some(({ value }) => value === typed);
    return [...(isNew ? [{ value: typed, label: typed, caption: 'New address' }] : []), ...find(search)];
  };
}
