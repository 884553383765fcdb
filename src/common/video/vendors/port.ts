/*
 * Describes a required numeric port field, with one message for both kinds of wrong input.
 */
import { VALIDATION_PATTERNS } from '@/common/config/validation-patterns';

const WRONG_PORT = 'Please enter a valid port (0-65535)';
export const PORT = {
  type: 'number',
  required: true,
  pattern: VALIDATION_PATTERNS.PORT,
  messages: { pattern: WRONG_PORT, invalid: WRONG_PORT },
} as const;
