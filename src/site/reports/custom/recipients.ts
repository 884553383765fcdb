import type { Entry } from '@/common/widgets/entries';

const NAME = /[^\s"@<>()[\]\\.,;:]+/.source;
const LOCAL = String.raw`${NAME}(?:\.${NAME})*|"[^\s"]+"`;
const HOST = String.raw`\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,}`;
const EMAIL = new RegExp(`^(?:${LOCAL})@(?:${HOST})$`, 'i');

/** Reports store their addresses with spaces in between, so no address may contain one. */
export const isAddress = (text: string): boolean => EMAIL.test(text);

/** The dealer's people, and the typed address if it is a new one. */
export function recipientsFor(people: readonly Entry<string>[], text: string): readonly Entry<string>[] {
  const typed = text.trim();
  const isNew = isAddress(typed) && !people.some(({ value }) => value === typed);
  return isNew ? [{ value: typed, label: typed, caption: 'New address' }, ...people] : people;
}
