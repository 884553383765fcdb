import type { PanelEntry } from '@/common/api/systems';
import { lacksAppKey } from '@/common/config/panel-models';
import type { Panel } from '@/common/programming/panel';

const MINUTES_A_DAY = 24 * 60;

/** Spread over the day by account, so that the receivers don't hear from all panels at once. */
export const testTimeOf = (account: unknown): string =>
  new Date(Date.UTC(2001, 0, 1, 0, Number(account ?? 0) % MINUTES_A_DAY)).toISOString();

type Entry = Pick<PanelEntry, 'account_number' | 'remote_key' | 'hardware_model'>;

/** What nobody needs to type: it follows from the system and its dealer. */
export function complete(panel: Panel, entry: Entry, dealerKey?: string | null): void {
  const { communication, remote_options: remote } = panel;
  if (communication && !communication.a_recl_tm)
    Object.assign(communication, { a_recl_tm: testTimeOf(entry.account_number), ctest_days: '01' });
  if (!remote) return;
  // Without a key in the records the panel keeps its own.
  if (entry.remote_key) remote.crypt_key = entry.remote_key;
  if (dealerKey && !lacksAppKey(entry.hardware_model)) remote.app_key = dealerKey;
}
