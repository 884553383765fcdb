import type { ConnectionJobKey } from '@/common/api/connections';
import type { Id } from '@/common/api/odata';
import type { PanelEntry } from '@/common/api/systems';
import type { Status } from './progress';

/** What the panel shall have. */
export type Desired = Pick<PanelEntry, 'account_number' | 'account_prefix' | 'remote_key'>;

/** One job that connects to a panel, and what was last heard of it. */
export interface ConnectionJob {
  readonly key: ConnectionJobKey;
  readonly desired: Desired;
  status: Status;
  /** The last question had no answer. */
  isLost: boolean;
}

/** What one kind of connection job has of its own. */
export interface ConnectionKind {
  /** In the middle of a sentence. */
  readonly name: string;
  readonly title: string;
  /** Follows the name of the product. */
  readonly reason: string;
  readonly question: string;
  /** What its lines call the remote key. */
  readonly keyName: string;

  getIncomplete(panel: { panel_id: Id }): Promise<{ Id: number }>;
  create(panel_id: Id, desired: Desired): Promise<{ Id: number }>;
  read(key: ConnectionJobKey): Promise<Status | undefined>;
  cancel(key: ConnectionJobKey): Promise<{ Description: string }>;

  succeeded(panelId: Id): Promise<void>;
  /** What who has left hears in the end. */
  done(desired: Desired): string;
  readonly failed: string;
}
