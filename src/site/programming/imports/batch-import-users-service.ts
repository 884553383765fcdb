/*
 * Describes the import of users for batchImport, with a reader that brings the job's report into
 * the same form as that of cards.
 */
import type { UserImportReport } from '@/common/api/jobs';
import { batchImport } from './batch-import';

export const BatchImportUsersService = batchImport<UserImportReport>({
  jobType: 'BATCH_USER_CODE_IMPORT',
  title: 'Import Users',
  thing: 'User Code',
  things: 'Users',
  failure: 'Error completing user code import for system',
  // With an empty name the comma goes too: "Row 7, TWICE", but "Row 8".
  read: ({ message, user_code_percent = 0, user_codes_added = 0, user_codes_failed = 0, results = [] }) => ({
    message,
    percent: user_code_percent,
    added: user_codes_added,
    failed: user_codes_failed,
    rows: results.map(({ row_number, user_name, result, status }) => ({
      row: `Row ${row_number}${user_name && `, ${user_name}`}`,
      result,
      isAdded: status,
    })),
  }),
});
