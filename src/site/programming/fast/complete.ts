import type { PanelEntry } from '@/common/api/systems';
import { lacksAppKey } from '@/common/config/panel-models';
import type { Panel } from '@/common/programming/panel';

const MINUTES_A_DAY = 24 * 60;

/**
 * The time of the daily test report. It depends on the account number, so that not all panels report at the same
 * moment.
 */
export const testTimeOf = (account: unknown): string =>
  new Date(Date.UTC(2001, 0, 1, 0, Number(account ?? 0) % MINUTES_A_DAY)).toISOString();

type Entry = Pick<PanelEntry, 'account_number' | 'remote_key' | 'hardware_model'>;

/** Fills in what nobody has to type, because it follows from the system and its dealer. */
export function complete(panel: Panel, entry: Entry, dealerKey?: string | null): void {
  const { communication, remote_options: remote } = panel;
  if (communication && !communication.a_recl_tm)
    Object.assign(communication, { a_recl_tm: testTimeOf(entry.account_number), ctest_days: '01' });
  if (!remote) return;
  // If the records contain no key, the panel keeps its own.
  if (entry.remote_key) remote.crypt_key = entry.remote_key;
  if (dealerKey && !lacksAppKey(entry.hardware_model)) remote.app_key = dealerKey;
}
