import type { ConceptKey } from '@/common/config/panel-concepts';
import { isMissing } from '@/common/lib/model';
import type { Id } from '@/common/api/odata';
import type { ControlSystem, PanelEntry } from '@/common/api/systems';
import type { ConceptValue, Item } from './types';

/** The fields of a loaded system that are needed for programming and connecting. */
type LoadedSystem = Pick<ControlSystem, 'panels' | 'services_manager'> & {
  readonly name?: string | null;
  readonly panel_index?: number;
};

/** What a user has edited: of a list only these items. */
export type Edits = ReadonlyMap<ConceptKey, ConceptValue | undefined>;

export interface ConnectOptions {
  /** Skips the connection, for calls that read data needed for the first connection itself. */
  readonly bypass?: boolean;
  /**
   * It belongs to a change that has its turn, so a new panel first gets what the cloud has saved for it. Other calls take a
   * turn of their own for that.
   */
  readonly hasTurn?: boolean;
  /** What is about to be sent. It goes along with a first connection, as the work after that may be cut off. */
  readonly edits?: Edits;
}

/**
 * What the code for programming and for connecting panels needs from each other and from other services. Every call
 * names its panel, because the user may have opened another one meanwhile.
 */
export interface PanelServices {
  /** The loaded system of that panel. */
  systemOf(panelId: Id): LoadedSystem | undefined;
  /**
   * Resolves when the panel can be reached. May ask the user, and rejects with "USER_CANCELLED" if they cancel. "has edits"
   * tells that these have gone there with a first connection, and their user knows how that has ended.
   */
  ensureConnectionReady(panelId: Id, options?: ConnectOptions): Promise<unknown>;
  hasBeenEstablished(panelId: Id): boolean;
  /**
   * Whether the panel can be read in the background: that asks nobody, and deletes no users whom the cloud has kept for a
   * new panel. Also for systems that are not loaded.
   */
  canBeRead(panelId: Id): Promise<boolean>;
  bringOnline(panelId: Id): Promise<void>;
  /** Asks the cloud, because the loaded record may be old. */
  isOnlineNow(panelId: Id): Promise<boolean>;
  /** To be called when a job has changed a system. Resolves when its record was read again. */
  systemChanged(panelId: Id): Promise<void>;
  /** Whether the panel is getting a whole programming from here. A first connection then loses nothing. */
  getsAll(panelId: Id): boolean;
  /** Connects a panel for the first time, and sends it the programming that was prepared for it, with these edits. */
  connectPrepared(panelId: Id, edits?: Edits): Promise<void>;
  sendAppFeatures(panelId: Id): Promise<unknown>;
  /** Saves a text as a note about the panel's system, for whoever works there next. */
  keepNote(panelId: Id, title: string, text: string): Promise<void>;
  /** The names of the cameras that are recorded on alarms of zones, with the numbers of these `zones`. */
  camerasOnZones(panelId: Id): Promise<readonly Item[]>;
  /** The programming in the backup of this panel that is open on the screen, by concept. */
  backupOf(panelId: Id): Readonly<Record<string, unknown>> | undefined;
}

const unreachable = () => Promise.reject(new Error('Nobody has said how panels are reached'));

export const panelServices: PanelServices = {
  systemOf: () => undefined,
  ensureConnectionReady: unreachable,
  hasBeenEstablished: () => false,
  canBeRead: async () => false,
  bringOnline: unreachable,
  isOnlineNow: async (panelId) => isOnline(panelId),
  systemChanged: async () => {},
  getsAll: () => false,
  connectPrepared: unreachable,
  sendAppFeatures: unreachable,
  keepNote: unreachable,
  camerasOnZones: async () => [],
  backupOf: () => undefined,
};

/** Called once at the start. */
export const providePanelServices = (given: Partial<PanelServices>): void => {
  Object.assign(panelServices, given);
};

export function panelEntryOf(panelId: Id | null | undefined): PanelEntry | undefined {
  const system = isMissing(panelId) ? undefined : panelServices.systemOf(panelId);
  return system?.panels[system.panel_index ?? 0];
}

/** Changes of the programming are sent to the panel. Like `isOffline`, false if the system is not loaded. */
export const isOnline = (panelId: Id | null | undefined): boolean => panelEntryOf(panelId)?.online === true;
/** Changes of the programming are stored in the cloud's copy only. */
export const isOffline = (panelId: Id | null | undefined): boolean => panelEntryOf(panelId)?.online === false;
/** The panel has never connected, so its programming exists only in the cloud's copy. */
export const isPrepared = (panelId: Id | null | undefined): boolean =>
  isOffline(panelId) && !panelServices.hasBeenEstablished(panelId!);
