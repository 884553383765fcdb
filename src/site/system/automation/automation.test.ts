import { programmingCloud } from '@/common/programming/testing';
import { effectScope } from 'vue';
import { expect, test } from 'vitest';
import { typeOf, useAutomation } from './automation';

const CABIN = 5006;
const SILENT = 5020;

test.each([
  ['S', 'N', 'Switch (light), Binary metered (smart)'],
  ['U', '', 'Undefined'],
  ['?', 'S', ''],
])('a device of the type %s %s is "%s"', (dvc_type, dvcsubtype, name) => {
  expect(typeOf({ number: '001', name: 'ONE', dvc_type, dvcsubtype })).toBe(name);
});

test('retrieving also shows what only the panel knew', async () => {
  await programmingCloud();
  const page = effectScope().run(() => useAutomation(CABIN))!;
  const names = () => [page.favorites, page.devices].flatMap(({ value }) => value?.map(({ name }) => name) ?? []);
  await expect.poll(names).toContain('KETTLE');
  expect(names()).not.toContain('PORCH FAN');
  await page.retrieve();
  await expect.poll(names).toEqual(expect.arrayContaining(['PORCH FAN', 'GOOD NIGHT']));
});

test('if a panel does not answer, the lists stay as they were, and the page says why', async () => {
  await programmingCloud();
  const page = effectScope().run(() => useAutomation(SILENT))!;
  await page.retrieve();
  expect(page).toMatchObject({ isBusy: false, failure: 'Connection Timed Out', devices: { value: [] } });
});
