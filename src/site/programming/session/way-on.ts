import { states } from '@/common/router/current';

/** Leads to what the user sees next. */
export type WayOn = () => unknown;

/** The page of the system whose panel is programmed: it is in the address. */
export const toSystem: WayOn = () => states.go('app.control_system');
