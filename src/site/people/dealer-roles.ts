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

/** What the people of a dealer may be, with or without a custom role. */
export const DEALER_ROLES = CODES.map((value) => ({ label: authority_levels(value)!, value: value as string }));
