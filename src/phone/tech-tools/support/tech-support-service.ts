/*
 * Logs each request and returns what TechSupportApi gives, unchanged, so that callers handle
 * failures. The id of an error type selects its messages.
 */
import { TechSupportApi } from '@/common/api/dealers';
import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';

/** The cloud's troubleshooting guide for panels. */
export const TechSupportService = {
  getErrorTypes() {
    log.debug('Getting all errors');
    return TechSupportApi.getErrorTypes();
  },
  getErrorsByType(type_id: Id) {
    log.debug('Getting errors by type');
    return TechSupportApi.getErrorMessagesByType({ type_id });
  },
};
