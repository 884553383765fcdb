import type { TempAppUserStatus } from '@/common/api/people';

/** Logins that expire, by the job group that has created them. */
export const temporaryLogins = () => new Map<number, NonNullable<TempAppUserStatus['DestroyJobData']>>();
