import type { Channel, MonitoringContractRecord as Contract } from '@/common/api/store';
import { asSaved } from '@/common/api/resource';
import { withRefusalsAt } from '@/common/forms/refusals';
import { allEnded } from '@/common/lib/all-ended';
import { noteRead } from '@/common/lib/record-edits';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { monitoring_terms, MonitoringContract } from '@/common/store/records';
import { saveRows } from '@/common/api/save-rows';
import { inTurn } from '@/common/api/save-edits';
import { settlePrices } from '@/common/store/settle-prices';
import type { StoreScreen } from '../settings/store-settings';

/** The number of terms for which the screen has a row, whether they are sold or not. */
const MAX_MONITORING_OPTIONS = 3;

/** The contracts as rows. In the company store, the last row is always the contract for on-demand monitoring. */
export function rowsFor(contracts: readonly Contract[], channel: Channel): MonitoringContract[] {
  const rows = contracts.map((contract) => {
    const row = new MonitoringContract(contract);
    noteRead(row);
    return row;
  });
  const onDemand = channel === 'costore' ? rows.find(({ on_demand }) => on_demand) : undefined;
  const regular = rows.filter((row) => row !== onDemand);
  while (regular.length < MAX_MONITORING_OPTIONS) regular.push(new MonitoringContract());
  if (channel !== 'costore') return regular;
  const last = onDemand ?? new MonitoringContract({ on_demand: true });
  last.length_of_service = 0;
  return [...regular, last];
}

export type Term = (typeof monitoring_terms)[number];

/**
 * The terms that each row can get: its own one, and those that no row had. So two rows can't swap their terms in one
 * save, which the cloud would refuse.
 */
export function termsFor(rows: readonly MonitoringContract[]): Term[][] {
  const taken = new Set(rows.map(({ length_of_service }) => length_of_service));
  const offered = monitoring_terms.filter((term) => term.length_of_service !== null);
  const free = offered.filter((term) => !taken.has(term.length_of_service));
  return rows.map((row) => [...offered.filter((term) => term.length_of_service === row.length_of_service), ...free]);
}

/** The terms that no other row has. */
export const omitSelectedContracts = (
  terms: readonly Term[],
  row: MonitoringContract,
  rows: readonly MonitoringContract[],
): Term[] =>
  terms.filter((term) => !rows.some((other) => other !== row && other.length_of_service === term.length_of_service));

const CALLS = {
  costore: {
    read: (dealer: string) => CompanyStoreService.getAllContracts(dealer),
    create: (dealer: string, contract: Contract) => CompanyStoreService.createContract(dealer, contract),
    modify: (dealer: string, contract: Contract) => CompanyStoreService.modifyContract(dealer, contract),
  },
  pellora: {
    read: (dealer: string) => CompanyStoreService.getAllSalesAppContracts(dealer),
    create: (dealer: string, contract: Contract) => CompanyStoreService.createSalesAppContract(dealer, contract),
    modify: (dealer: string, contract: Contract) => CompanyStoreService.modifySalesAppContract(dealer, contract),
  },
} as const satisfies Record<Channel, object>;

const PRICES = ['base_price', 'additional_automation', 'additional_cameras', 'additional_cellular'] as const;

/** The screen allows missing prices for a contract that is not sold, but the cloud does not. */
function priced(contract: Contract): Contract {
  if (contract.available) return contract;
  return { ...contract, ...Object.fromEntries(PRICES.map((price) => [price, contract[price] ?? 0])) };
}

type Store = Pick<StoreScreen, 'tool' | 'dealer_id' | 'monitoringContractList'>;
/** On a slow line, the contracts that an earlier save creates have to be there before the next one looks for them. */
export const saveContracts = (store: Store): Promise<void> =>
  inTurn(`${store.tool} contracts of ${store.dealer_id}`, () => save(store));

async function save(store: Store): Promise<void> {
  const { tool, dealer_id, monitoringContractList: rows } = store;
  const { read, create, modify } = CALLS[tool];
  for (const row of rows) settlePrices(row, ...PRICES, 'hardware_discount_in_dollars');
  const now = await read(dealer_id);

  async function make(row: MonitoringContract): Promise<void> {
    const findMade = async () => {
      const isMade = ({ length_of_service }: Contract) => length_of_service === row.length_of_service;
      return { monitoring_contract: (await read(dealer_id)).find(isMade)! };
    };
    row.extendMe((await withRefusalsAt(row, asSaved(create(dealer_id, priced(row)), findMade))).monitoring_contract);
    noteRead(row);
  }
  const wanted = rows.filter(({ id, available }) => !id && available);
  for (const row of wanted) {
    // There is at most one contract for each term. It may have been created by another save, even by one of this screen
    // whose answer was lost.
    const made = now.find(
      ({ id, length_of_service }) =>
        length_of_service === row.length_of_service && !rows.some((other) => other.id === id),
    );
    if (!made) continue;
    row.id = made.id;
    noteRead(row, made);
  }
  await allEnded([
    ...wanted.filter(({ id }) => !id).map(make),
    saveRows<Contract>(
      `${tool} contract`,
      rows.filter(({ id }) => id),
      {
        key: 'id',
        nameOf: ({ length_of_service }) => `the contract for ${length_of_service} months`,
        read: async () => now,
        write: (contract) => modify(dealer_id, priced(contract)),
      },
    ),
  ]);
}
