import { draftBeingSaved } from '@/common/forms/while-saving';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { markRaw, toRaw } from 'vue';
import { HttpFailure, isUnanswered } from './http';
import { isEmptyAnswer } from './resource';

/** A creation whose answer got lost. The cloud may have made the record all the same. */
interface Try {
  readonly record: object;
  readonly like: string;
  /** The kind of record, and the form's draft: a form can be saved while another screen creates something else. */
  readonly draft?: string;
  readonly sent: unknown;
  made?: unknown;
}
/** Kept beyond the end of the session, as the unsaved text is: the user may save it again after the next sign-in. */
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
/**
 * Whether an earlier creation of this record lost its answer. If its name or number is now "taken", that may be the
 * reason.
 */
export const mayBeTried = (...like: readonly unknown[]): boolean => known(like) !== undefined;

/**
 * Orders or creates something. If the answer gets lost, `find` looks for the result at once, and returns undefined if
 * there is none.
 */
export async function findIfLost<Result>(
  work: Promise<Result>,
  find: () => Promise<Result | undefined>,
): Promise<Result> {
  try {
    return await work;
  } catch (failure) {
    const found = isUnanswered(failure) ? await find().catch(log.debug) : undefined;
    if (found === undefined) throw failure;
    return found;
  }
}

/**
 * Creates a record so that it never exists twice. If the answer to a creation got lost, the next try looks for the
 * record first, and updates it if it is there.
 */
export async function createOnce<Sent, Made, Answer>(
  record: object,
  sent: Sent,
  ways: {
    /**
     * Its kind, owner and name. By these a retry is recognised after a new sign-in, when `record` is another object.
     */
    readonly like: readonly unknown[];
    /**
     * The form creates several records. If it creates one, the form's draft identifies it even under a corrected name.
     */
    readonly isOneOfMany?: boolean;
    readonly create: (sent: Sent) => Promise<Answer>;
    /** Looks for the record that an earlier try made from `before`. */
    readonly find: (before: Sent) => Promise<Made | undefined>;
    readonly update: (made: Made, before: Sent) => Promise<Answer>;
  },
): Promise<Answer> {
  const form = ways.isOneOfMany ? undefined : draftBeingSaved();
  const draft = form ? `${String(ways.like[0])} ${form}` : undefined;
  const now: Try = markRaw({ record: toRaw(record), like: JSON.stringify(ways.like), draft, sent: copy(sent) });
  const before =
    unanswered.tries.find((one) => one.record === now.record || (draft && one.draft === draft)) ?? known(ways.like);
  if (before) before.made ??= await ways.find(before.sent as Sent);
  const forget = () => {
    unanswered.tries = unanswered.tries.filter((one) => one !== before);
  };
  /** If the cloud's answer is empty, the new record is looked up at once, as its id is needed. */
  async function create(): Promise<Answer> {
    try {
      const answer = await ways.create(sent);
      if (!isEmptyAnswer(answer)) return answer;
    } catch (failure) {
      if (!isEmptyAnswer(failure)) throw failure;
    }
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
