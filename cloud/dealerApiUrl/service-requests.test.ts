/*
 * Drives the service request routes as an admin and as a technician. It checks what a request
 * shows of its system, before and after that system is deleted, and which of the two logins may
 * create, close or list requests.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const PATH = 'dealerApiUrl/api/v1/ServiceRequests';
const NEW = { ControlSystemId: 5013, StartDate: '2027-01-01T08:00:00.000Z', TechnicianId: '' };

test('a request stays when its system is deleted: it keeps the address, but no link to the system', async () => {
  const ada = await testCloud().as('admin@example.com');
  const read = async () => (await ada('GET', `${PATH}/102002`)).data;
  const before = await read();
  await ada('DELETE', 'apiUrl/v2/control_systems/5014');
  expect(before).toMatchObject({ ControlSystemName: "O'Neil Garage", CustomerId: 2002 });
  // Spreading the earlier answer compares every field, so the name O'Neil Garage has to survive
  // while CustomerId goes from 2002 to 0.
  expect(await read()).toEqual({ ...before, CustomerId: 0 });
});

test.each([
  [102001, 'ZN40', '212'],
  [102002, 'ZNLP', null], // never connected, so its version is only planned
])('request %i names the panel %s with the firmware that it has reported: %s', async (id, model, version) => {
  const ada = await testCloud().as('admin@example.com');
  const { PanelHardwareModel, PanelSoftwareVersion } = (await ada('GET', `${PATH}/${id}`)).data;
  expect([PanelHardwareModel, PanelSoftwareVersion]).toEqual([model, version]);
});

// The two PUT rows send the same body and differ in the request: for their own, technicians need
// canViewCustomers, for a colleague's they need canViewServiceRequests, which this login lacks.
test.each([
  ['the office creates one without a technician', 'admin@example.com', 'POST', PATH, NEW, 201],
  ['a technician can not create one', 'tech@example.com', 'POST', PATH, NEW, 403],
  ['a technician closes their own', 'tech@example.com', 'PUT', `${PATH}/102001`, { Status: 'closed' }, 200],
  [
    'a technician can not close that of a colleague',
    'tech@example.com',
    'PUT',
    `${PATH}/102006`,
    { Status: 'closed' },
    403,
  ],
  ['a technician can not list all of them', 'tech@example.com', 'GET', `${PATH}/dealers/741`, undefined, 403],
])('%s', async (_, who, method, path, body, status) => {
  const person = await testCloud().as(who);
  expect((await person(method, path, body)).status).toBe(status);
});
