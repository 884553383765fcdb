/*
 * Downloads one invoice as a ZIP and as a PDF, and checks that the rows of the CSV inside add up
 * to its total and that the PDF shows the same total.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { fetch, as } = testCloud();

test('the documents of an invoice are valid files with the same content', async () => {
  const ada = await as('admin@example.com');
  const open = async (number: string, form: string) => {
    const path = `dealerApiUrl/api/v1/DealerInvoices/Download/741/${number}/${form}`;
    const answer = await fetch(
      new Request(`http://cloud.test/cloud/${path}?auth_token=${ada.user.authentication_token}`),
    );
    expect(answer.headers.get('content-disposition')).toContain(`${number}.${form}`);
    return new Uint8Array(await answer.arrayBuffer());
  };
  const { data } = await ada('GET', 'dealerApiUrl/api/v1/DealerInvoices/List/741');
  const { InvoiceNumber: number } = data.at(-1);
  const csv = strFromU8(unzipSync(await open(number, 'zip'))[`${number}.csv`]);
  const total = /^Total,,,(\d+\.\d\d)\r$/m.exec(csv)![1];
  // Rows begin with a quotation mark, so the total line is not counted. Whole cents avoid the
  // rounding errors of adding fractions.
  const sums = [...csv.matchAll(/^".*,(\d+\.\d\d)\r$/gm)].map(([, sum]) => Math.round(Number(sum) * 100));
  expect(sums.reduce((one, other) => one + other)).toBe(Math.round(Number(total) * 100));
  // The second argument reads each byte as one character, which lets a binary file be searched as
  // text.
  const pdf = strFromU8(await open(number, 'pdf'), true);
  expect(pdf).toMatch(/^%PDF/);
  expect(pdf).toContain(`$${total}`);
});
