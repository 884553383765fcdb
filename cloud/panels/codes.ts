import type { FieldErrors } from './check';
import type { ProgrammedConcept } from './definitions';
import { type Item, type Memory, textOf } from './memory';

/**
 * A panel knows its users only by their codes, so each code can be used only once. The message doesn't say who has it.
 */
export function whyNotCode(
  memories: readonly Memory[],
  name: ProgrammedConcept,
  after: Item,
  before: Item | undefined,
): FieldErrors {
  const code = textOf(after.code);
  if (name !== 'user_codes' || !code || code === textOf(before?.code)) return {};
  const number = Number(after.number);
  const isInUse = memories.some((memory) =>
    memory.list(name).some((user) => user.code === code && Number(user.number) !== number),
  );
  return isInUse ? { code: ['is in use'] } : {};
}
