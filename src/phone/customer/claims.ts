import { transport } from '@/common/api/http';
import { singleFlight } from '@/common/lib/single-flight';
import { type CustomerMapRow, DashboardDataService } from '@/common/reports/dashboard-data-service';
import { stateChange, states } from '@/common/router/current';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { outsideHoursReason } from '@/common/session/working-hours';
import { dropErrors, openDialog } from '@/common/ui/popups';
import ClaimSystem from './claim-system.vue';

// Some technicians may open a system only while they have claimed it.

/** The ids of the systems that the user has claimed. Undefined for users who need no claim. */
export async function readClaims(): Promise<Set<number> | undefined> {
  if (!UserService.userHasSystemCheckInRestriction()) return undefined;
  const claims = await CustomRolesService.claimedSystems(UserService.dealer_id!, UserService.user!.id);
  return new Set(claims.map(({ panel_id }) => panel_id)); // a system and its panel have the same id
}

/** The last answer to the question whether to claim a system. */
let answered = { at: 0, isClaimed: false };

/** Asks whether to claim the system. True if the user has claimed it. */
export async function offerClaim(customerId: number, system: CustomerMapRow): Promise<boolean> {
  dropErrors(); // closes the messages of calls that were refused for lack of a claim
  const isClaimed = (await openDialog<true>(ClaimSystem, { customerId, system })) === true;
  answered = { at: Date.now(), isClaimed };
  return isClaimed;
}

interface Params {
  dealer_id: string;
  customer_id: string;
  control_system_id: string;
}

const FIVE_MINUTES = 300_000;
let nextLook = 0;

/** Checks the claim of the open system, and asks for a new one if it has ended. Unsaved text stays on the screen. */
const look = singleFlight(
  () => states.current.value.params.control_system_id,
  async () => {
    const params = states.current.value.params as unknown as Params;
    const { dealer_id, customer_id, control_system_id } = params;
    const isOpen = () => states.current.value.params.control_system_id === control_system_id;
    if (!control_system_id) return;
    if (outsideHoursReason()) return watchClaim();
    try {
      await claimFirst(params, isOpen);
    } catch (failure) {
      if (!isOpen()) return;
      if (failure !== 'USER_CANCELLED') return watchClaim();
      transport.forbidden = undefined; // no more questions while the user leaves the system
      // The calls that wait for the answer must fail before the screen changes, else a save would seem to go on.
      setTimeout(async () => {
        await states.go('dealer.customer.customersystems', { dealer_id, customer_id });
        if (isOpen()) watchClaim();
      });
    }
  },
);

/** The calls of the question itself. If they are refused, it must not open again. */
const OF_CLAIMS = /\/claims?\b|GetDetailedPanelMapData/;

/**
 * A claim ends after some hours, even while its system is open. If the cloud then refuses a call, the user is asked for
 * a new claim, and the call is repeated. Calls that are refused at the same time share one question and show no error.
 */
function watchClaim(): void {
  clearTimeout(nextLook);
  nextLook = window.setTimeout(look, FIVE_MINUTES);
  transport.forbidden = async (url, since) => {
    if (OF_CLAIMS.test(url)) return false;
    if (answered.at <= since) await look();
    if (answered.at <= since) return false; // it was refused for another reason
    if (!answered.isClaimed) throw 'STALE_STATE_CALL';
    return true;
  };
}

/**
 * Runs before a screen of a system opens, and asks for a claim if the user needs one. `isWanted` tells whether the user
 * still wants to open it.
 */
export async function claimFirst(params: Params, isWanted: () => boolean): Promise<void> {
  const { dealer_id, customer_id, control_system_id } = params;
  if (control_system_id === 'new') return;
  const id = Number(control_system_id);
  const claims = await readClaims();
  if (!claims) return;
  const system = claims.has(id) ? undefined : await DashboardDataService.getUnfilteredMapDataForPanel(dealer_id, id);
  if (!isWanted()) throw 'STALE_STATE_CALL';
  const change = stateChange;
  if (claims.has(id) || (system && (await offerClaim(Number(customer_id), system)))) return watchClaim();
  if (stateChange !== change) throw 'STALE_STATE_CALL'; // the user has left the question for another screen
  // After a page load there is no earlier screen to return to.
  if (!states.current.value.name)
    void states.go('dealer.customer.customersystems', { dealer_id, customer_id }, { replace: true });
  throw 'USER_CANCELLED';
}
