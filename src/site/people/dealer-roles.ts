import { authority_levels } from '@/common/filters/people';

const CODES = [
  'admin',
  'operator',
  'sales_person',
  'sales_manager',
  'video_verifier',
  'technician',
  'accountant',
] as const;

/** The roles that people of a dealer can have. A custom role comes in addition. */
export const DEALER_ROLES = CODES.map((value) => ({ label: authority_levels(value)!, value: value as string }));
