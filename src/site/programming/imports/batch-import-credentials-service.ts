/*
 * Describes the import of cards for batchImport, which does the work: its job type, its words, and
 * how a report of the job becomes counts and rows.
 */
import type { CardImportReport } from '@/common/api/jobs';
import { batchImport } from './batch-import';
import { TEMPLATES } from './templates';

export const BatchImportCredentialsService = batchImport<CardImportReport>({
  jobType: 'BATCH_CREDENTIAL_IMPORT',
  title: 'Import Cards',
  thing: 'Card',
  things: 'Cards',
  template: TEMPLATES.cards,
  failure: 'Error completing card import for system',
  // Missing counts become 0 and missing results an empty list.
  read: ({ message, credentials_percent = 0, credentials_added = 0, credentials_failed = 0, results = [] }) => ({
    message,
    percent: credentials_percent,
    added: credentials_added,
    failed: credentials_failed,
    rows: results.map(({ credential_number, result, status }) => ({
      row: credential_number || 'No number',
      result,
      isAdded: status,
    })),
  }),
});
