import { UserService } from '@/common/session/user-service';

/** What can be searched. The keys are part of the address. */
const KINDS = {
  Dealers: { label: 'Dealers', when: (me) => me.isSupervisorAccessible() },
  Customers: { label: 'Customers', when: (me) => me.canViewCustomers() },
  Users: { label: 'Users', when: (me) => me.canViewUsers() },
  Systems: { label: 'Systems', when: (me) => me.canViewSystems() },
  'Video Devices': {
    label: String.raw`Video Device MAC \ Serial Numbers`,
    when: (me) => me.canViewVideoDevice(),
  },
  'Velsor Video Doorbell': { label: 'Velsor Video Doorbell', when: (me) => me.canViewVideoDevice() },
} satisfies Record<string, { label: string; when: (me: typeof UserService) => boolean }>;

export type Kind = keyof typeof KINDS;

/** Only what the cloud would let this user search. The maker's staff may search everything. */
export const offeredKinds = (): { label: string; value: Kind }[] =>
  (Object.keys(KINDS) as Kind[])
    .filter((value) => UserService.isSupervisorAccessible() || KINDS[value].when(UserService))
    .map((value) => ({ value, label: KINDS[value].label }));

/** The kind in the address, if this user may search it: the address may come from somebody with more rights. */
export const kindOf = (criteria: string): Kind | undefined =>
  offeredKinds().find(({ value }) => value.toUpperCase() === criteria.toUpperCase())?.value;
