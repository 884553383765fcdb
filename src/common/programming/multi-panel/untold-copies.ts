import { ownList } from '@/common/session/own-list';

/** A group of jobs, and what they do, like "Delete User Code 0007". */
export interface UntoldCopy {
  readonly groupId: number;
  readonly what: string;
}

/** The copies whose end this user has not been told. */
export const untoldCopies = () => ownList<UntoldCopy>('untoldCopies', ({ groupId }) => groupId);
