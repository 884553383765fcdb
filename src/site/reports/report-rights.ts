import type { UserService } from '@/common/session/user-service';

type Check = (me: typeof UserService) => boolean;

/** The rights that reports need, by what they contain. */
export const seesCustomers: Check = (me) => me.canViewCustomers() || me.canViewCustomersList();
export const seesSystems: Check = (me) => me.canViewSystems() || me.canViewCustomersList();
export const seesCameras: Check = (me) => me.canViewVideoDevice();
export const seesAppUsers: Check = (me) => me.canViewUsers();
