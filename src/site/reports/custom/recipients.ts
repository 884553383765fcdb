import type { Entry } from '@/common/widgets/entries';

const NAME = /[^\s"@<>()[\]\\.,;:]+/.source;
const LOCAL = String.raw`${NAME}(?:\.${NAME})*|"[^\s"]+"`;
const HOST = String.raw`\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,}`;
const EMAIL = new RegExp(`^(?:${LOCAL})@(?:${HOST})$`, 'i');

/** Reports are kept with a blank between their addresses: none may hold one. */
export const isAddress = (text: string): boolean => EMAIL.test(text);

/** The people, and what was typed, if mail can go there. */
export function recipientsFor(people: readonly Entry<string>[], text: string): readonly Entry<string>[] {
  const typed = text.trim();
  const isNew = isAddress(typed) && !people.some(({ value }) => value === typed);
  return isNew ? [{ value: typed, label: typed, caption: 'New address' }, ...people] : people;
}
