/*
 * Supplies the rows that check saves of a dealer's store and of monitoring on demand. Their
 * records are plain data from a service, without a page around them: `open` reads them, the row's
 * functions change them in place and `save` hands them back to a service. Where a service takes a
 * whole list, the rows change single entries and send all of it, so a save also carries values
 * that its sender never touched.
 */
import { CompanyStoreService } from '@/common/store/company-store-service';
import { OnDemandService } from '@/common/store/on-demand-service';
import { rowsFor, saveContracts } from '@/site/store/items/contracts';
import { row } from './play';

const dealer = 741;

async function openContracts() {
  const contracts = await CompanyStoreService.getAllSalesAppContracts(dealer);
  // Has the shape that `saveContracts` takes, so the rows can pass that function directly as their
  // `save`.
  return { tool: 'pellora', dealer_id: String(dealer), monitoringContractList: rowsFor(contracts, 'pellora') } as const;
}

export const rows = [
  row({
    what: 'store settings',
    open: async () => (await CompanyStoreService.getDealerStoreSettings(dealer)).dealer,
    theirs: (settings) => Object.assign(settings, { theme_name: 'Night', sales_states: ['WA', 'CA', 'TX'] }),
    // WA is absent from this list and OR from the colleague's, so both are dropped. TX and AK,
    // each added by one of the two, stay beside the shared CA: ['CA', 'TX', 'AK'].
    mine: (settings) => Object.assign(settings, { email: 'new@example.com', sales_states: ['OR', 'CA', 'AK'] }),
    save: (settings) => CompanyStoreService.modifyDealerStoreSettings(dealer, settings),
    seen: ({ theme_name, email, sales_states }) => [theme_name, email, sales_states],
    expected: ['Night', 'new@example.com', ['CA', 'TX', 'AK']],
  }),
  row({
    what: 'prices of the store, one of them typed as it was',
    open: async () => {
      const { items } = await CompanyStoreService.getDealerItems(dealer);
      // `keypad` and `smoke` are the same objects as in `items`, so a price set on them is part of
      // what `save` sends.
      return { items, keypad: items[2], smoke: items[3] };
    },
    theirs: ({ smoke }) => (smoke.price = '55.00'),
    // The smoke detector's '49.00' is the price it already had, which must not count as a change:
    // the colleague's 55 stays. Prices are typed as text and read back as numbers, '95.50' as
    // 95.5.
    mine: ({ keypad, smoke }) => [(keypad.price = '95.50'), (smoke.price = '49.00')],
    save: ({ items }) => CompanyStoreService.modifyItems(dealer, items),
    seen: ({ keypad, smoke }) => [keypad.price, smoke.price],
    expected: [95.5, 55],
  }),
  row({
    what: 'custom part',
    open: async () => (await CompanyStoreService.getSalesappCustomItems(dealer)).custom_items,
    theirs: ([cable]) => (cable.price = '50.00'),
    mine: ([cable]) => (cable.title = 'Cable, 20 m'),
    save: (items) => CompanyStoreService.updateAllSalesappCustomItems(dealer, items),
    seen: ([{ title, price }]) => [title, price],
    expected: ['Cable, 20 m', 50],
  }),
  row({
    what: 'monitoring contract, switched off without its price',
    open: openContracts,
    theirs: ({ monitoringContractList: [contract] }) => (contract.additional_cameras = '12.00'),
    // The emptied price is expected back as 0 and must not stop the save, while the colleague's
    // '12.00' on the same contract returns as 12.
    mine: ({ monitoringContractList: [contract] }) => Object.assign(contract, { available: false, base_price: null }),
    save: saveContracts,
    seen: ({ monitoringContractList: [{ available, base_price, additional_cameras }] }) => [
      available,
      base_price,
      additional_cameras,
    ],
    expected: [false, 0, 12],
  }),
  row({
    what: 'location of installers',
    // Only one center is taken from the list, and it is also saved alone.
    open: async () => (await CompanyStoreService.getAllInstallCenters(dealer)).installation_centers[0],
    theirs: (center) => (center.phone = '5035550000'),
    mine: (center) => (center.business_name = 'Northstar West'),
    save: (center) => CompanyStoreService.modifyInstallCenter(dealer, center),
    seen: ({ business_name, phone }) => [business_name, phone],
    expected: ['Northstar West', '5035550000'],
  }),
  row({
    what: 'price of monitoring on demand',
    open: () => OnDemandService.getOnDemandTierData(dealer),
    theirs: ([option]) => (option.Rate = 12),
    mine: ([option]) => (option.Enabled = false),
    save: (options) => OnDemandService.updateOnDemandTiers(options),
    seen: ([{ Rate, Enabled }]) => [Rate, Enabled],
    expected: [12, false],
  }),
  row({
    what: 'options of monitoring on demand',
    open: () => OnDemandService.getCommuncationOptions(dealer),
    theirs: (options) => (options.net_trbl = 'N'),
    // Null is a choice of its own here and has to be stored, not passed over as a field that was
    // left out.
    mine: (options) => (options.CSDealerChargeId = null),
    save: (options) => OnDemandService.updateCommunicationOptions(options),
    seen: ({ net_trbl, CSDealerChargeId }) => [net_trbl, CSDealerChargeId],
    expected: ['N', null],
  }),
];
