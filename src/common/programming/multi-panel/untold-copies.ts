import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';

/** A group of jobs, and what they do, like "Delete User Code 0007". */
export interface UntoldCopy {
  readonly groupId: number;
  readonly what: string;
}

/**
 * The copies whose end this user has not been told. They outlast the end of the program, for each user separately, as
 * several people can share a browser.
 */
export function untoldCopies() {
  const place = `untoldCopies:${UserService.user?.id}`;
  const all = () => JSON.parse(localStorage.getItem(place) ?? '[]') as UntoldCopy[];
  const without = (groupId: number) => all().filter((one) => one.groupId !== groupId);
  /** A browser that stores nothing still tells the end, as long as the page is open. */
  function store(copies: () => readonly UntoldCopy[]): void {
    try {
      const left = copies();
      if (left.length) localStorage.setItem(place, JSON.stringify(left));
      else localStorage.removeItem(place);
    } catch (failure) {
      log.debug('This browser stores nothing', failure);
    }
  }
  return {
    all,
    add: (copy: UntoldCopy): void => store(() => [...without(copy.groupId), copy]),
    drop: (groupId: number): void => store(() => without(groupId)),
  };
}
