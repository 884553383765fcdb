import { alerts } from '@/common/ui/alerts';
import { atPlace, hasRead, signIn } from '@/two-people/play';
import { expect, test } from 'vitest';
import { usePersonnelList } from './personnel-list';

test.each([
  ['tech@example.com', /have no technician now: .*O'Neil/],
  ['operator@example.com', /Nobody gets these reports any more: /],
])('whoever deletes %s hears what others wait for', async (email, told) => {
  await signIn();
  const list = atPlace('app.dealer.personnel', {}, usePersonnelList);
  await hasRead(list.personnel);
  alerts.length = 0;
  await list.deleteUser(list.personnel.value!.find((person) => person.email === email)!);
  const warnings = () => alerts.flatMap(({ type, text }) => (type === 'warning' ? [text] : [])).join();
  await expect.poll(warnings).toMatch(told);
});
