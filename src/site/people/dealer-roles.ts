import { authority_levels } from '@/common/filters/people';
import { UserService } from '@/common/session/user-service';

const CODES = [
  'admin',
  'operator',
  'sales_person',
  'sales_manager',
  'video_verifier',
  'technician',
  'accountant',
] as const;

/**
 * Whether somebody with this dealer role, and no custom role, may do more than the user. Only administrators without
 * limits can make, change or delete other ones.
 */
export const isBeyondMe = (role: unknown): boolean => role === 'admin' && UserService.user?.customRole !== undefined;

/** The roles that the user can give to people of the dealer. Custom roles come in addition. */
export const dealerRoles = () =>
  CODES.map((value) => ({ label: authority_levels(value)!, value: value as string, disable: isBeyondMe(value) }));
