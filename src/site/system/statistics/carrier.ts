/*
 * Finds out which SIM a panel has and, if its carrier is Verizon, asks for the device's details
 * and recent connections. The reactive object is returned at once with empty texts. `load` merges
 * the SIM into it later, and `askCarrier` passes the same object on with both requests.
 */
import { date } from '@/common/filters/dates';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { SimManagementService } from '@/common/sims/sim-management-service';
import { type CarrierScreen, PanelDataService } from '@/common/statistics/panel-statistics-service';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { reactive } from 'vue';
import { DAY } from '@/common/lib/time-spans';

const IP_ADDRESS = /\b\d{1,3}(?:\.\d{1,3}){3}\b/;
const CARRIERS: Record<string, string> = { '307V': 'Verizon', '307T': 'TMobile', '107': 'AT&T', '307': 'AT&T' };
const dayOf = (moment: number) => date(moment, 'yyyy-MM-dd');

interface Carrier extends CarrierScreen {
  sim?: (NonNullable<LoadedPanel['sim']> & { isLTE?: boolean }) | null;
  /** Undefined until the cellular service has answered. */
  currentCarrier?: string | null;
}

/** The panel's SIM, and what its carrier says about it. */
export function useCarrier({ comm_address, sim }: LoadedPanel) {
  const carrier = reactive<Carrier>({
    sim,
    carrierCellStatus: '',
    carrierLastConnection: '',
    carrierConnectionStatus: '',
    carrierErrorMessage: '',
    carrierApiCallStatus: '',
    baseStationBsid: '',
  });

  async function askCarrier(identifier: string, kind: string): Promise<void> {
    carrier.carrierApiCallStatus = 'Retrieving Carrier Information... ';
    const now = Date.now();
    // With allSettled, a failure of one request neither hides the other's result nor rejects
    // `load`.
    await Promise.allSettled([
      PanelDataService.getDeviceInformation(identifier, kind, carrier),
      PanelDataService.getDeviceConnections(identifier, kind, dayOf(now - 35 * DAY), dayOf(now), carrier),
    ]);
  }

  async function load(): Promise<void> {
    if (!comm_address || IP_ADDRESS.test(comm_address)) return;
    const found = (await SimManagementService.find(comm_address, UserService.dealerInfo?.velsor_license)).sim;
    if (found) {
      const plan = CARRIERS[found.rate_plan ?? ''] ?? 'Unknown';
      // The order matters: what was found overrides the panel's own data, and type and carrier
      // override both. A plan of '307V' gives Verizon, an unlisted one 'Unknown'.
      carrier.sim = { ...carrier.sim, ...found, type: 'MEID', carrier: plan };
    }
    const { identifier, isLTE, type = '' } = carrier.sim ?? {};
    if (!identifier) return;
    carrier.currentCarrier = carrier.sim?.carrier;
    if (/verizon/i.test(carrier.currentCarrier ?? '')) await askCarrier(identifier, isLTE ? 'ICCID' : type);
  }
  // Not awaited, so that the caller gets the object immediately.
  load().catch((failure) => log.debug('The SIM could not be looked up', failure));
  return carrier;
}
