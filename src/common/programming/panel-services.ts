import type { Id } from '@/common/api/odata';
import type { ControlSystem, PanelEntry } from '@/common/api/systems';

/** The loaded record of a control system, as far as programming and connecting look at it. */
type LoadedSystem = Pick<ControlSystem, 'panels' | 'services_manager'> & {
  readonly name?: string | null;
  readonly panel_index?: number;
};

/** A backup that is open to be seen, or sent: to the panel that it was made of, or to the one that takes its place. */
export interface OpenBackup {
  readonly data: Readonly<Record<string, unknown>>;
  /** The backup service holds the user codes that belong to it, and can put them back. */
  readonly hasCodes: boolean;
  readonly goesTo?: 'its own panel' | 'a new panel';
  /** Has the cloud put the user codes back. Missing where those of an old panel were never stored. */
  readonly finalize?: () => Promise<void>;
}

/**
 * What programming and connecting need of each other and of the services around them. Each answer is about the panel
 * named, whatever is on the screen.
 */
export interface PanelServices {
  /** The loaded system of that panel. */
  systemOf(panelId: Id): LoadedSystem | undefined;
  /** Resolves when the panel can be reached. It may ask the user, and rejects with "USER_CANCELLED" if they back out. */
  ensureConnectionReady(panelId: Id, options?: { bypass?: boolean }): Promise<unknown>;
  hasBeenEstablished(panelId: Id): boolean;
  bringOnline(panelId: Id): Promise<void>;
  /** As the cloud has it now: the loaded record may be old. */
  isOnlineNow(panelId: Id): Promise<boolean>;
  /** A job has changed what a system is. Resolves once its record is read anew. */
  systemChanged(panelId: Id): Promise<void>;
  /** The panel is given all of its programming: its first connection loses nothing. */
  isSendingAll(panelId: Id): boolean;
  /** Connects a panel for the first time, and gives it all that was prepared for it. */
  connectPrepared(panelId: Id): Promise<void>;
  sendAppFeatures(panelId: Id): Promise<unknown>;
  backupOf(panelId: Id): OpenBackup | undefined;
}

const unreachable = () => Promise.reject(new Error('Nobody has said how panels are reached'));

export const panelServices: PanelServices = {
  systemOf: () => undefined,
  ensureConnectionReady: unreachable,
  hasBeenEstablished: () => false,
  bringOnline: unreachable,
  isOnlineNow: async (panelId) => isOnline(panelId),
  systemChanged: async () => {},
  isSendingAll: () => false,
  connectPrepared: unreachable,
  sendAppFeatures: unreachable,
  backupOf: () => undefined,
};

/** Called once at the start. */
export const providePanelServices = (given: Partial<PanelServices>): void => {
  Object.assign(panelServices, given);
};

export function panelEntryOf(panelId: Id | null | undefined): PanelEntry | undefined {
  const system = panelId === null || panelId === undefined ? undefined : panelServices.systemOf(panelId);
  return system?.panels[system.panel_index ?? 0];
}

/** Programming goes to the panel. Both are false for a system that is not loaded. */
export const isOnline = (panelId: Id | null | undefined): boolean => panelEntryOf(panelId)?.online === true;
/** Programming waits in the cloud's copy. */
export const isOffline = (panelId: Id | null | undefined): boolean => panelEntryOf(panelId)?.online === false;
/** It has never connected and is not to yet: all that there is of it is the cloud's copy. */
export const isPrepared = (panelId: Id | null | undefined): boolean =>
  isOffline(panelId) && !panelServices.hasBeenEstablished(panelId!);
