/*
 * Runs the scheduled business report, downloads the PDF and reads its texts back to compare the
 * figures. Before each test the date is fixed, the cloud is reset and its speed factor is set to
 * 0, so that the status can be asked for straight after the run.
 */
import { inflateSync } from 'node:zlib';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testCloud } from '../../core/testing';

const { fetch, as, turn } = testCloud();
const NEW_CUSTOMER = {
  name: 'Attic Ltd',
  country: 'US',
  address1: '1 Elm Street',
  city: 'Bend',
  state_province: 'OR',
  postal_code: '97701',
  email: 'attic@home.example.com',
};
const REPORT = 'jobsApiUrl/api/v1/SchedulerJobReports/108002';

afterEach(() => void vi.useRealTimers());
beforeEach(async () => {
  // Only Date is replaced, so timers and promises work as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 13, 12) }); // the report is counted by months
  await turn('reset');
  await turn('speed', { factor: 0 });
});

/** The texts of a PDF, in the order in which they are drawn. */
function textsOf(pdf: Buffer): string[] {
  // In latin1 each byte is one character, so compressed data survives the way through a string.
  // Only streams that begin with "x", as zlib data does here, are unpacked.
  const parts = pdf.toString('latin1').matchAll(/stream\r?\n(x[^]*?)\r?\nendstream/g);
  const drawn = [...parts].map(([, part]) => inflateSync(Buffer.from(part, 'latin1')).toString('latin1')).join('\n');
  // A PDF draws text as "(text) Tj" and puts a backslash before brackets within it, which is
  // removed here.
  return [...drawn.matchAll(/\(((?:\\.|[^\\)])*)\) Tj/g)].map(([, text]) => text.replace(/\\(.)/g, '$1'));
}

test('the printed report has the figures of the moment when it ran', async () => {
  const ada = await as('admin@example.com');
  await ada('POST', 'apiUrl/v2/dealers/741/customers', { customer: NEW_CUSTOMER });
  await ada('DELETE', 'apiUrl/v2/control_systems/5013');
  await ada('GET', `${REPORT}/run`);
  await ada('GET', `${REPORT}/status`);

  const url = `http://cloud.test/cloud/${REPORT}/download?auth_token=${ada.user.authentication_token}`;
  const answer = await fetch(new Request(url));
  expect(answer.headers.get('content-disposition')).toMatch(/Northstar%20Alarm%20\d{4}-\d\d-\d\d\.pdf$/);
  const texts = textsOf(Buffer.from(await answer.arrayBuffer()));
  // The first text equal to the label counts, and the three after it are its cells. An earlier
  // table with the same label would change the row that is read.
  const rowOf = (label: string) => texts.slice(texts.indexOf(label) + 1, texts.indexOf(label) + 4);
  expect(texts[0]).toBe('Northstar Alarm');
  expect(rowOf('Customers')[2]).toBe('292');
  expect(rowOf('Systems')[2]).toBe('1,013');
  expect(rowOf('Terminations')[0]).toBe('3');
  expect(rowOf('Sales 3 Month Avg')[0]).toBe('$23,400.50');
});

test('a failed run leaves no file, and the next one works as usual', async () => {
  const ada = await as('admin@example.com');
  // Just one run is made to fail, so the second call of run below has to succeed without another
  // reset.
  await turn('reports', { runs: 1 });
  const run = async () => {
    await ada('GET', `${REPORT}/run`);
    const { data } = await ada('GET', `${REPORT}/status`);
    return [data.SchedulerJobs[0].JobStatus, (await ada('GET', `${REPORT}/download`)).status];
  };
  expect(await run()).toEqual(['failed', 404]);
  expect(await run()).toEqual(['completed', 200]);
});
