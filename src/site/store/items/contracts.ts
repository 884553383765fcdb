import type { Channel, MonitoringContractRecord } from '@/common/api/store';
import { toPrice } from '@/common/lib/money';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { monitoring_terms, MonitoringContract } from '@/common/store/records';
import type { StoreScreen } from '../settings/store-settings';

/** For how many terms the screen has a row, whether they are sold or not. */
const MAX_MONITORING_OPTIONS = 3;

/** The contracts as rows. That of the store for monitoring on demand is always there, as the last. */
export function rowsFor(contracts: readonly MonitoringContractRecord[], channel: Channel): MonitoringContract[] {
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
 * The terms that each row may have: its own, and those that no row had. So two rows can't change places in one save,
 * which the cloud would refuse.
 */
export function termsFor(rows: readonly MonitoringContract[]): Term[][] {
  const taken = new Set(rows.map(({ length_of_service }) => length_of_service));
  const offered = monitoring_terms.filter((term) => term.length_of_service !== null);
  const free = offered.filter((term) => !taken.has(term.length_of_service));
  return rows.map((row) => [...offered.filter((term) => term.length_of_service === row.length_of_service), ...free]);
}

/** What nobody else has. */
export const omitSelectedContracts = (
  terms: readonly Term[],
  row: MonitoringContract,
  rows: readonly MonitoringContract[],
): Term[] =>
  terms.filter((term) => !rows.some((other) => other !== row && other.length_of_service === term.length_of_service));

const CALLS = {
  costore: {
    read: (dealer: string) => CompanyStoreService.getAllContracts(dealer),
    create: (dealer: string, row: MonitoringContract) => CompanyStoreService.createContract(dealer, row),
    modify: (dealer: string, row: MonitoringContract) => CompanyStoreService.modifyContract(dealer, row),
  },
  pellora: {
    read: (dealer: string) => CompanyStoreService.getAllSalesAppContracts(dealer),
    create: (dealer: string, row: MonitoringContract) => CompanyStoreService.createSalesAppContract(dealer, row),
    modify: (dealer: string, row: MonitoringContract) => CompanyStoreService.modifySalesAppContract(dealer, row),
  },
} as const satisfies Record<Channel, object>;

const PRICES = ['base_price', 'additional_automation', 'additional_cameras', 'additional_cellular'] as const;

/** Each row goes onto what the cloud holds now, and becomes what the cloud has made of it. */
export async function saveContracts(
  store: Pick<StoreScreen, 'tool' | 'dealer_id' | 'monitoringContractList'>,
): Promise<void> {
  const { tool, dealer_id, monitoringContractList: rows } = store;
  const { read, create, modify } = CALLS[tool];
  const now = await read(dealer_id);
  // Another save has made them, maybe one of this screen that got no answer. There is one contract for each term at most.
  const others = now.filter((contract) => !rows.some(({ id }) => id === contract.id));

  async function save(row: MonitoringContract): Promise<void> {
    const stored = row.id
      ? now.find(({ id }) => id === row.id)
      : others.find(({ length_of_service }) => length_of_service === row.length_of_service);
    const contract = editsOf(row)(stored ?? row);
    contract.id = stored?.id ?? row.id;
    for (const price of PRICES) contract[price] = toPrice(contract[price]) ?? (contract.available ? null : 0);
    const { monitoring_contract } = await (contract.id ? modify : create)(dealer_id, contract);
    row.extendMe(monitoring_contract);
    noteRead(row);
  }
  const saves = rows.filter(({ id, available }) => id || available).map(save);
  // To its end, also where one fails: the next save must not overtake what is still on its way.
  const failed = (await Promise.allSettled(saves)).find((end) => end.status === 'rejected');
  if (failed) throw failed.reason;
}
