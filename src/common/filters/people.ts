import { wordsFor } from '@/common/lib/words-for';

const ROLES = {
  admin: 'Administrator',
  technician: 'Technician',
  support: 'Customer Support',
  operator: 'Operator',
  sales_person: 'Sales Person',
  sales_manager: 'Sales Manager',
  video_verifier: 'Video Verifier',
  accountant: 'Accountant',
};

/** The role null means an app user without administrator's rights. Undefined gives undefined. */
export const authority_levels = (input: unknown): string | undefined =>
  input === null ? 'Standard' : wordsFor(ROLES, input, undefined);

export function custRoleType(input: unknown): string | undefined {
  if (input === 1) return 'Technician';
  return input === 3 ? 'Custom' : undefined;
}

/** A customer's score, from 0 to 10, in a word. */
export function customerRating(input: number | null | undefined): string | undefined {
  if (!input) return undefined;
  if (input <= 5.5) return 'Below Average';
  if (input <= 6.5) return 'Average';
  if (input <= 7.5) return 'Good';
  return input <= 8.5 ? 'Great' : 'Excellent';
}
