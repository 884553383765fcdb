import { wire } from '@/common/api/http';
import { singleFlight } from '@/common/lib/single-flight';
import { type CustomerMapRow, DashboardDataService } from '@/common/reports/dashboard-data-service';
import { stateChange, states } from '@/common/router/current';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { closedBecause } from '@/common/session/working-hours';
import { dropErrors, openDialog } from '@/common/ui/popups';
import ClaimSystem from './claim-system.vue';

// Some technicians may enter a system only while they hold it.

/** The systems that the user holds now; nothing for a user who needs none. */
export async function readClaims(): Promise<Set<number> | undefined> {
  if (!UserService.userHasSystemCheckInRestriction()) return undefined;
  const claims = await CustomRolesService.claimedSystems(UserService.dealer_id!, UserService.user!.id);
  return new Set(claims.map(({ panel_id }) => panel_id)); // a system and its panel have one id
}

/** The last answer to the question for a claim. */
let answered = { at: 0, isClaimed: false };

/** Asks whether to claim the system. True when the user holds it then. */
export async function offerClaim(customerId: number, system: CustomerMapRow): Promise<boolean> {
  dropErrors(); // of what was refused without it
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

/** The question comes again, over what is typed, as long as the system is open. */
const look = singleFlight(
  () => states.current.value.params.control_system_id,
  async () => {
    const params = states.current.value.params as unknown as Params;
    const { dealer_id, customer_id, control_system_id } = params;
    const isOpen = () => states.current.value.params.control_system_id === control_system_id;
    if (!control_system_id) return;
    if (closedBecause()) return watchClaim();
    try {
      await claimFirst(params, isOpen);
    } catch (failure) {
      if (!isOpen()) return;
      if (failure !== 'USER_CANCELLED') return watchClaim();
      wire.forbidden = undefined; // on the way out nobody is asked again
      // What waited for the answer fails first: a save must not seem to go on.
      setTimeout(async () => {
        await states.go('dealer.customer.customersystems', { dealer_id, customer_id });
        if (isOpen()) watchClaim();
      });
    }
  },
);

/** What the question itself asks the cloud. */
const OF_CLAIMS = /\/claims?\b|GetDetailedPanelMapData/;

/**
 * A claim ends after some hours, also while its system stays open. A call that is refused by then asks for a new one, and
 * goes on with it. All that were refused without it share the question, and nobody hears of them.
 */
function watchClaim(): void {
  clearTimeout(nextLook);
  nextLook = window.setTimeout(look, FIVE_MINUTES);
  wire.forbidden = async (url, since) => {
    if (OF_CLAIMS.test(url)) return false;
    if (answered.at <= since) await look();
    if (answered.at <= since) return false; // it was refused for something else
    if (!answered.isClaimed) throw 'STALE_STATE_CALL';
    return true;
  };
}

/** Stands before every screen of a system, whatever led there. Who has gone elsewhere meanwhile is asked nothing. */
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
  if (stateChange !== change) throw 'STALE_STATE_CALL'; // the user left the question, and is on the way elsewhere
  // Nothing stands behind the first screen of a page load.
  if (!states.current.value.name)
    void states.go('dealer.customer.customersystems', { dealer_id, customer_id }, { replace: true });
  throw 'USER_CANCELLED';
}
