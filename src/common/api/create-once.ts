import { copy } from '@/common/lib/model';
import { toRaw } from 'vue';
import { isUnanswered } from './http';

interface Try<Sent, Made> {
  readonly sent: Sent;
  made?: Made;
}
/** Of records whose creation got no answer. They may be there all the same. */
const unanswered = new WeakMap<object, Try<unknown, unknown>>();

/**
 * Creates what stands in `record`. After a try without an answer the next one looks first for what that made, and puts on
 * it what was typed since.
 */
export async function createOnce<Sent, Made, Answer>(
  record: object,
  sent: Sent,
  ways: {
    readonly create: (sent: Sent) => Promise<Answer>;
    /** What an earlier try made of `before`, if it did. */
    readonly find: (before: Sent) => Promise<Made | undefined>;
    readonly update: (made: Made, before: Sent) => Promise<Answer>;
  },
): Promise<Answer> {
  const key = toRaw(record);
  const before = unanswered.get(key) as Try<Sent, Made> | undefined;
  if (before) before.made ??= await ways.find(before.sent);
  const now = { sent: copy(sent) };
  try {
    const answer = await (before?.made ? ways.update(before.made, before.sent) : ways.create(sent));
    unanswered.delete(key);
    return answer;
  } catch (failure) {
    if (!before?.made && isUnanswered(failure)) unanswered.set(key, now);
    throw failure;
  }
}
