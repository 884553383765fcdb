/*
 * Runs the functions for contracts and own items against a test cloud, without a page. The real
 * services send their requests through `transport`, whose `send` is replaced by that of the test
 * cloud. Before each test the cloud is reset and an administrator signs in, so no test depends on
 * what another one stored. With `turn('calls', …)` a test makes chosen requests fail, in order to
 * show that a repeated save creates nothing twice.
 */
import { transport } from '@/common/api/http';
import type { Channel } from '@/common/api/store';
import { UserService } from '@/common/session/user-service';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { CustomItem, MonitoringContract } from '@/common/store/records';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { omitSelectedContracts, rowsFor, saveContracts, termsFor } from './contracts';
import { addNewItem, deleteCustomItem } from './own-items';

const { fetch, as, turn } = testCloud();
transport.send = fetch;
const dealer_id = '741';

beforeEach(async () => {
  await turn('reset');
  const { user } = await as('admin@example.com');
  transport.auth_token = user.authentication_token;
  UserService.setUser(user);
});

/**
 * Returns what `saveContracts` needs from the screen. `rowsFor` adds empty rows until there are
 * three regular ones, so a term that isn't sold yet has a row, too.
 */
async function readContracts(tool: Channel) {
  const { contractsData } = await CompanyStoreService.companyStoreGetAll(dealer_id, tool);
  return { tool, dealer_id, monitoringContractList: rowsFor(contractsData!, tool) };
}

test('each term is offered to one row, and the former term of a row to no other', () => {
  const sold = [12, 36].map((length_of_service, at) => new MonitoringContract({ id: at + 1, length_of_service }));
  // The contract on demand comes first here, to show that `rowsFor` moves it to the end and sets
  // its term to 0. The row without an id fills up the regular ones to three.
  const rows = rowsFor([new MonitoringContract({ id: 9, on_demand: true }), ...sold], 'costore');
  expect(rows.map(({ id, length_of_service }) => [id, length_of_service])).toEqual([
    [1, 12],
    [2, 36],
    [null, null],
    [9, 0],
  ]);
  const regular = rows.slice(0, 3);
  const terms = termsFor(regular);
  // Applies the current choices to `terms`, which was computed once, before any edit.
  const offered = () =>
    regular.map((row, at) => omitSelectedContracts(terms[at], row, regular).map((term) => term.length_of_service));
  expect(offered()).toEqual([
    [12, 1, 24, 48, 60],
    [36, 1, 24, 48, 60],
    [1, 24, 48, 60],
  ]);
  // The first row changes from 12 to 24 months. So 24 disappears from the other two lists, while
  // 12 stays in the first list alone, since `termsFor` counted it as taken.
  regular[0].length_of_service = 24;
  expect(offered()).toEqual([
    [12, 1, 24, 48, 60],
    [36, 1, 48, 60],
    [1, 48, 60],
  ]);
});

test('a contract is created once, even if the first save got no answer or failed in part', async () => {
  const store = await readContracts('pellora');
  const row = store.monitoringContractList[2];
  Object.assign(row, { available: true, length_of_service: 24, base_price: '31.50' });
  await turn('calls', { path: 'sales_app_monitoring_contracts', method: 'POST', status: 503, done: true });
  await expect(saveContracts(store)).rejects.toMatchObject({ status: 503 });
  await turn('calls', { path: 'sales_app_monitoring_contracts', method: 'POST' });

  // The rejected save left the row without an id. This one finds the contract for 24 months among
  // those it reads, and takes over its id. The next one then has nothing to create.
  await saveContracts(store);
  await saveContracts(store);
  const stored = await CompanyStoreService.getAllSalesAppContracts(dealer_id);
  expect(stored).toHaveLength(3);
  expect(stored[2]).toMatchObject({ id: row.id, length_of_service: 24, base_price: 31.5 });
});

test('an item of the dealer is created once and can be deleted; edits of the others stay, or the user is told', async () => {
  const { custom_items } = await CompanyStoreService.getSalesappCustomItems(dealer_id);
  const store = { dealer_id, customItemList: custom_items };
  // An edit that is never saved in this test. It has to survive each time the list is read again.
  store.customItemList[0].title = 'Cable, 20 m';
  const part = new CustomItem({ title: 'Bracket', price: '4.50', available: true, billing_type: 'once' });

  // Without `done`, nothing is created. So the title isn't found afterwards, and `addNewItem`
  // passes the failure on.
  await turn('calls', { path: 'custom_items', method: 'POST', status: 503 });
  await expect(addNewItem(store, part)).rejects.toMatchObject({ status: 503 });
  // This time the check for a lost answer fails, too. The next try repeats it.
  await turn('calls', { path: 'custom_items', method: 'POST', status: 503, done: true });
  await turn('calls', { path: 'custom_items', method: 'GET', status: 503 });
  await expect(addNewItem(store, part)).rejects.toMatchObject({ status: 503 });
  // The bracket exists since the try before, so it must be found by its title. A second one would
  // show up in the titles below.
  await addNewItem(store, part);
  const titles = () => store.customItemList.map(({ title }) => title);
  expect(titles()).toEqual(['Cable, 20 m', 'Night Watch', 'Window Sticker', 'Bracket']);
  expect(store.customItemList[3].price).toBe(4.5);

  const [cable, , , bracket] = store.customItemList;
  // The item to be deleted has an unsaved edit, too. It must not be reported as deleted by a
  // colleague, so the warning names only the cable.
  bracket.title = 'Bracket, long';
  await CompanyStoreService.removeSalesappCustomItem(dealer_id, cable.id!); // as a colleague would
  // Drops the message about the added item, so that only those of the deletion are compared.
  alerts.length = 0;
  await deleteCustomItem(store, bracket);
  expect(titles()).toEqual(['Night Watch', 'Window Sticker']);
  const text = expect.stringMatching(/^A colleague has deleted Cable, 20 m meanwhile/);
  expect(alerts).toMatchObject([{ type: 'success' }, { type: 'warning', text }]);
});
