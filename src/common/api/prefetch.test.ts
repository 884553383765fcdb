/*
 * Checks when a read that was asked for ahead is shared with the next read and when it is dropped,
 * by counting the GET requests that reach a replaced transport. Before each test `asked` and
 * `status` start anew, but `name` keeps what the test before it wrote.
 */
import { noteRead } from '@/common/lib/record-edits';
import { beforeEach, expect, test, vi } from 'vitest';
import { CustomersV2API } from './customers';
import { transport } from './http';
import { saveEdits } from './save-edits';

let name = 'Pine Lake';
let status = 200;
let asked = 0;
beforeEach(() => {
  asked = 0;
  status = 200;
  transport.send = async ({ method }) => {
    if (method === 'GET') asked++;
    return Response.json({ customer: { name } }, { status });
  };
});
const at = { customer_id: 12 };
const read = async () => (await CustomersV2API.show(at)).customer.name;

test('what was asked for ahead is asked once, and the next time anew', async () => {
  CustomersV2API.show.prefetch(at);
  expect([await read(), asked]).toEqual(['Pine Lake', 1]);
  name = 'Pine Lodge';
  expect([await read(), asked]).toEqual(['Pine Lodge', 2]);
});

test('what was asked before a change is old after it', async () => {
  CustomersV2API.show.prefetch(at);
  await CustomersV2API.update({ customer: {} }, at);
  name = 'Oak Hill';
  expect(await read()).toBe('Oak Hill');
});

test('who tries again after a failure asks anew', async () => {
  vi.useFakeTimers();
  status = 503;
  CustomersV2API.show.prefetch(at);
  // The clock moves on while the cloud still says 503, so the prefetch has met its failure before
  // `status` is 200 again.
  await vi.advanceTimersByTimeAsync(2000);
  status = 200;
  await expect(read()).resolves.toBeDefined();
  vi.useRealTimers();
});

test('a save asks anew, so that a colleague’s change stays', async () => {
  const customer = { name: await read(), city: 'Bend' };
  // Noted before `city` is edited, so that the save can tell the edit, Bend to Salem, from the
  // name that was only read.
  noteRead(customer);
  CustomersV2API.show.prefetch(at);
  name = 'Elm Court';
  customer.city = 'Salem';
  const write = async () => {};
  const saved = await saveEdits('customer', customer, {
    read: async () => ({ city: 'Bend', name: await read() }),
    write,
  });
  expect(saved).toEqual({ name: 'Elm Court', city: 'Salem' });
});
