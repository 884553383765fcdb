/*
 * Collects yes-or-no questions about panels in one object, so that callers ask by feature instead
 * of comparing models. Two factories build the plain entries, and the rest are methods. Each entry
 * that promises a boolean ends in the error that notYet makes from its name, so callers get no
 * answer to branch on.
 */
import type { Id } from '@/common/api/odata';
import type { PanelEntry } from '@/common/api/systems';
import { notYet } from './not-yet';
import type { Panel } from './panel';
import type { Item } from './types';

/** What the gates look at. A record of the list of systems does as well. */
export type PanelRecord = Partial<PanelEntry>;

/**
 * The name is passed as text because the returned function can't see the key it is stored under,
 * so both must be kept alike. It throws when called, not when the object is built.
 */
const gateOf =
  (name: string) =>
  (_panel?: PanelRecord): boolean => {
    throw notYet(name);
  };
const modelGate =
  (name: string) =>
  (_model?: string | null, _version?: string | number | null): boolean => {
    throw notYet(name);
  };

/** Which panels can do what. */
export const PanelCapabilitiesService = {
  canSendAmbushNotifications: gateOf('canSendAmbushNotifications'),
  canShowWirelessDoorTypes: gateOf('canShowWirelessDoorTypes'),
  userCodeSupportsTempOption: gateOf('userCodeSupportsTempOption'),
  supports16DoorSchedules: gateOf('supports16DoorSchedules'),
  canHaveWirelessDoors: gateOf('canHaveWirelessDoors'),
  supportsVplex: gateOf('supportsVplex'),
  supportsHourlyData: gateOf('supportsHourlyData'),
  supports9568: gateOf('supports9568'),
  supportsZoneExpander: gateOf('supportsZoneExpander'),
  supportsVideoAnalytics: gateOf('supportsVideoAnalytics'),
  supportsRemotePanic: gateOf('supportsRemotePanic'),
  supportsNetworkKeypad: gateOf('supportsNetworkKeypad'),
  supportsZNDoors: gateOf('supportsZNDoors'),
  supportsPrivateDoors: gateOf('supportsPrivateDoors'),
  supportsNetworkDevice: gateOf('supportsNetworkDevice'),
  isZNLPlus: gateOf('isZNLPlus'),
  isSkyvaneECP: gateOf('isSkyvaneECP'),
  supportsECPZones: modelGate('supportsECPZones'),
  supportsDSCZones: modelGate('supportsDSCZones'),

  canSendCodeToLocks(_panel: Panel | undefined, _userCode: Item): boolean {
    throw notYet('canSendCodeToLocks');
  },
  // Being async, it rejects instead of throwing at the call, so the error shows up where the
  // promise is awaited.
  async supportsPirWalkTest(_panel: PanelRecord & { id?: Id | null }): Promise<boolean> {
    throw notYet('supportsPirWalkTest');
  },
  async isSkyvaneDSC(_panel: PanelRecord & { id?: Id | null }): Promise<boolean> {
    throw notYet('isSkyvaneDSC');
  },
  // Unlike its neighbours it returns undefined and doesn't throw.
  getNumWirelessZones(_panels?: unknown): void {},
};
