import type { TempAppUserStatus } from '@/common/api/people';

/** Logins that end by themselves, by the group that made them. */
export const temporaryLogins = () => new Map<number, NonNullable<TempAppUserStatus['DestroyJobData']>>();
