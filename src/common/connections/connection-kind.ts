import type { ConnectionJobKey } from '@/common/api/connections';
import type { Id } from '@/common/api/odata';
import type { PanelEntry } from '@/common/api/systems';
import type { Status } from './progress';

/** The values that the panel is to get. */
export type Desired = Pick<PanelEntry, 'account_number' | 'account_prefix' | 'remote_key'>;

/** What the user wants: to connect the panel, or also that it keeps its own programming. */
export type ConnectionAnswer = 'connect' | 'keep own';

/** A job that connects to a panel, with its last known status. */
export interface ConnectionJob {
  readonly key: ConnectionJobKey;
  readonly desired: Desired;
  /** It was begun in this browser, which then also sends what was prepared for the panel. */
  readonly isOurs: boolean;
  /** The user has chosen that a panel in place of another one keeps its own programming. */
  readonly keepsOwn: boolean;
  status: Status;
  /** The last read of the status got no answer. */
  isLost: boolean;
}

/** The texts and the functions of one kind of connection job. */
export interface ConnectionKind {
  /** The name, for use within a sentence. */
  readonly name: string;
  readonly title: string;
  /** The reason for connecting. The name of the product comes before it. */
  readonly reason: string;
  readonly question: string;
  /** The name of the remote key in the list of steps. */
  readonly keyName: string;

  getIncomplete(panel: { panel_id: Id }): Promise<{ Id: number }>;
  create(panel_id: Id, desired: Desired): Promise<{ Id: number }>;
  read(key: ConnectionJobKey): Promise<Status | undefined>;
  cancel(key: ConnectionJobKey): Promise<{ Description: string }>;

  succeeded(job: ConnectionJob): Promise<void>;
  /** Reads what the cloud does not read by itself from a panel that keeps its own programming. */
  readOwn?(panelId: Id): Promise<void>;
  /** The message at the end, for users who have left the dialog. */
  done(desired: Desired): string;
  readonly failed: string;
}
