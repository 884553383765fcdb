/*
 * Deletes one of the dealer's people by email and checks the warnings about what that person
 * leaves behind. Each case matches the joined warning texts against its own pattern, so alerts of
 * other types don't count.
 */
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { alerts } from '@/common/ui/alerts';
import { atPlace, hasRead, signIn } from '@/two-people/play';
import { expect, test } from 'vitest';
import { usePersonnelList } from './personnel-list';

test.each([
  ['tech@example.com', 'service requests without a technician', /have no technician now: .*O'Neil/],
  ['operator@example.com', 'reports that others got', /Nobody gets these reports any more: New Systems/],
  [
    'operator@example.com',
    'reports of others that are still mailed there',
    /still mailed to this address: Monthly Troubles$/,
  ],
  ['two@example.com', 'customers whose app this person can still use', /still an app user of .*: O'Neil$/],
])('whoever deletes %s hears of %s', async (email, _, told) => {
  // The report gets its recipients before the deletion, as the warnings depend on them. They are
  // polled for because `deleteUser` resolves without waiting for `tellLeftWork`.
  await signIn();
  const report = await CustomReportsService.getReport(108001);
  report.EmailList = ['admin@example.com', 'Operator@example.com'];
  await report.save();
  const list = atPlace('app.dealer.personnel', {}, usePersonnelList);
  await hasRead(list.personnel);
  alerts.length = 0;
  await list.deleteUser(list.personnel.value!.find((person) => person.email === email)!);
  const warnings = () => alerts.flatMap(({ type, text }) => (type === 'warning' ? [text] : [])).join();
  await expect.poll(warnings).toMatch(told);
});
