import { transport } from '@/common/api/http';
import { conceptsFor } from '@/common/programming/needs';
import { programmingCloud } from '@/common/programming/testing';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { readFile } from 'node:fs/promises';
import { effectScope } from 'vue';
import { expect, test, vi } from 'vitest';
import type { ProgrammingSession } from '../session/session';
import { testTimeOf } from './complete';
import { useFastProgramming } from './fast-programming';

const CABIN = 5008;

/** Opens fast programming for a panel, with the prepared zones of its model and the programming of the panel itself. */
async function openPage(id = CABIN) {
  const cloud = await programmingCloud();
  const toCloud = transport.send;
  transport.send = async (request) => {
    const [, file] = /(app\/common\/programming\/\w+\.json)$/.exec(request.url) ?? [];
    return file ? new Response(await readFile(`src/site/public/${file}`)) : toCloud(request);
  };
  const { panel: entry } = await openSystem(id, 2001);
  const panel = await cloud.loadPanel(id, conceptsFor('communicator', entry!));
  const session = { panel, entry, changes: new Map(), controlSystem: ControlSystemsService.currentControlSystem };
  const page = effectScope().run(() => useFastProgramming(session as unknown as ProgrammingSession))!;
  await vi.waitFor(() => expect(page.zones.rows).toHaveLength(20));
  const row = (number: number) => page.zones.rows.find((one) => one.number === number)!;
  const type = (number: number, serial: string) => {
    page.zones.open(row(number));
    page.zones.type(row(number), serial);
    return page.zones.blurSerialNumber(row(number));
  };
  /** What the cloud has stored after sending. */
  const held = async (concept: string) =>
    (await cloud.me('GET', `apiUrl/v2/panels/${id}/${concept}?page_size=100`)).data;
  return { ...cloud, panel, page, row, type, held };
}

test('typing a serial number adds a prepared zone to the panel', async () => {
  const { page, row, type, held, panel } = await openPage();
  expect(row(14)).toMatchObject({ name: 'UPSTAIRS MOTION', serial: '', isNew: true });
  expect(type(14, '02001234')).toBe(true);
  await page.fastSendAllProgramming(false);
  const zones = (await held('zone_informations')).map((one: Record<string, unknown>) => one.zone_information);
  expect(zones).toContainEqual(
    expect.objectContaining({ number: '014', name: 'UPSTAIRS MOTION', area_list: '02', serial_no: '02001234' }),
  );
  expect(zones).toHaveLength(9);
  expect(panel.bell_options!.bell_out).toBe('000');
  expect(page.report).toMatchObject({ sent: expect.arrayContaining(['Zone 14 UPSTAIRS MOTION']), failed: [] });
  expect([page.zones.isChanged, page.siren.isChanged]).toEqual([false, false]);
});

test('only the zone that was switched off here is deleted', async () => {
  const { page, row, writes } = await openPage();
  for (const number of [3, 4]) page.zones.fastDeleteZoneClick(row(number));
  page.zones.open(row(4));
  expect(row(4).serial).toBe('02000004'); // zone 4 was switched off by mistake
  page.zones.blurSerialNumber(row(4));
  await page.fastSendAllProgramming(false);
  expect(writes().filter((call) => call.startsWith('DELETE'))).toEqual([
    `DELETE panels/${CABIN}/zone_informations/003`,
  ]);
  expect(row(3)).toMatchObject({ serial: '', isNew: true });
});

test('adding and removing the siren also sets and clears the bell output', async () => {
  const { page, panel } = await openPage();
  page.siren.serial = '15001234';
  await page.fastSendAllProgramming(false);
  expect(panel.bell_options!.bell_out).toBe('061');
  expect(panel.output_informations!.at(-1)).toMatchObject({ name: 'SIREN 1', number: '061', serial_num: '15001234' });
  page.siren.serial = '';
  await page.fastSendAllProgramming(false);
  expect(panel.bell_options!.bell_out).toBe('000');
  expect(panel.output_informations).toHaveLength(1);
});

test('a serial number in use is refused with the name of its zone', async () => {
  const { type, row } = await openPage();
  type(14, '02001234');
  expect(type(15, '02001234')).toBe(false);
  expect(alerts.at(-1)!.text).toBe('Serial Number 02001234 is already being used on Zone UPSTAIRS MOTION');
  expect(row(15)).toMatchObject({ serial: '', isOpen: true });
});

test('a zone that the panel refuses stays typed, and the report names it', async () => {
  const { page, type, row } = await openPage();
  type(14, '02001234');
  type(15, '99999999');
  await expect(page.fastSendAllProgramming(false)).rejects.toMatchObject({ status: 422 });
  expect(page.report).toMatchObject({
    sent: expect.arrayContaining(['Zone 14 UPSTAIRS MOTION']),
    failed: ['Zone 15 BASEMENT MOTION'],
  });
  expect(row(15)).toMatchObject({ serial: '99999999', isOpen: true });
  expect(page.zones.isChanged).toBe(true);
  type(15, '02005678');
  await page.fastSendAllProgramming(false);
  expect(page.report!.failed).toEqual([]);
});

test("a zone that can't be added is named in the report, and the rest is sent", async () => {
  const { page, type, row, turn } = await openPage();
  type(14, '02001234');
  page.siren.serial = '15001234';
  await turn('calls', { path: 'zone_informations/new', status: 500 });
  await page.fastSendAllProgramming(false);
  expect(page.report).toMatchObject({
    sent: expect.arrayContaining(['Output 61 SIREN 1']),
    failed: ['Zone 14 UPSTAIRS MOTION'],
  });
  expect(row(14).serial).toBe('02001234');
});

test.each([
  [12_345, '2001-01-01T13:45:00.000Z'],
  [1440, '2001-01-01T00:00:00.000Z'],
  [null, '2001-01-01T00:00:00.000Z'],
])('a panel with the account %s sends its daily test at %s', (account, time) => expect(testTimeOf(account)).toBe(time));

test('missing values follow from the system and its dealer, but a test time that is already set stays', async () => {
  const { page, panel } = await openPage();
  Object.assign(UserService.dealerInfo!, { app_key: 'DEALERKEY' });
  Object.assign(panel.communication!, { a_recl_tm: '', ctest_days: '07' });
  Object.assign(panel.remote_options!, { crypt_key: '', app_key: '' });
  await page.fastSendAllProgramming(false);
  expect(panel.communication).toMatchObject({ a_recl_tm: '2001-01-01T11:28:00.000Z', ctest_days: '01' });
  expect(panel.remote_options).toMatchObject({ crypt_key: `K${CABIN}`, app_key: 'DEALERKEY' });
  panel.communication!.a_recl_tm = '2001-01-01T03:00:00.000Z';
  await page.fastSendAllProgramming(false);
  expect(panel.communication).toMatchObject({ a_recl_tm: '2001-01-01T03:00:00.000Z' });
});
