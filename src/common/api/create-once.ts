import { draftOnItsWay } from '@/common/forms/while-closed';
import { copy } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { markRaw, toRaw } from 'vue';
import { HttpFailure, isUnanswered } from './http';
import { isEmptyAnswer } from './resource';

/** A creation that got no answer. The record may be there all the same. */
interface Try {
  readonly record: object;
  readonly like: string;
  readonly draft?: number;
  readonly sent: unknown;
  made?: unknown;
}
/** They outlast the session and the screen: what was typed finds back there as well, into another record. */
class Unanswered {
  tries: readonly Try[] = [];

  forgetUser(): void {
    this.tries = [];
  }
}
const unanswered = service(Unanswered);
const known = (like: readonly unknown[]) => {
  const text = JSON.stringify(like);
  return unanswered.tries.find((one) => one.like === text);
};
/** It may be what a try without an answer made: its name and number are free for the next one. */
export const mayBeTried = (...like: readonly unknown[]): boolean => known(like) !== undefined;

/**
 * Creates what stands in `record`. After a try without an answer the next one looks first for what that made, and puts on
 * it what was typed since.
 */
export async function createOnce<Sent, Made, Answer>(
  record: object,
  sent: Sent,
  ways: {
    /** What it is and what tells it from others: by that it is known again when it was typed into another record. */
    readonly like: readonly unknown[];
    /** The form creates several at once. Else it knows its record again though its name was corrected. */
    readonly isOneOfMany?: boolean;
    readonly create: (sent: Sent) => Promise<Answer>;
    /** What an earlier try made of `before`, if it did. */
    readonly find: (before: Sent) => Promise<Made | undefined>;
    readonly update: (made: Made, before: Sent) => Promise<Answer>;
  },
): Promise<Answer> {
  const draft = ways.isOneOfMany ? undefined : draftOnItsWay();
  const now: Try = markRaw({ record: toRaw(record), like: JSON.stringify(ways.like), draft, sent: copy(sent) });
  const before =
    unanswered.tries.find((one) => one.record === now.record || (draft && one.draft === draft)) ?? known(ways.like);
  if (before) before.made ??= await ways.find(before.sent as Sent);
  const forget = () => {
    unanswered.tries = unanswered.tries.filter((one) => one !== before);
  };
  /** An empty answer holds no id: what was made is looked for at once. */
  async function create(): Promise<Answer> {
    const answer = await ways.create(sent);
    if (!isEmptyAnswer(answer)) return answer;
    const made = await ways.find(sent);
    if (!made) throw new HttpFailure(-1);
    return ways.update(made, sent);
  }
  try {
    const answer = await (before?.made ? ways.update(before.made as Made, before.sent as Sent) : create());
    forget();
    return answer;
  } catch (failure) {
    if (!before?.made && isUnanswered(failure)) {
      forget();
      unanswered.tries = [...unanswered.tries, now];
    }
    throw failure;
  }
}
