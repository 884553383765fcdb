/*
 * Supplies the home screen with its two counts, the recent systems, the search for systems nearby
 * and the way out of the app. Recent and nearby systems are chosen in the same dialog and opened
 * by openSystem, but a recent one is first requested from the cloud, because it may be gone since.
 * Both ways share begin, so starting one makes the answer of an earlier one late.
 */
import type { NearCustomer } from '@/common/api/customers';
import { hasStatus } from '@/common/api/http';
import { CustomerControlSystemsV2API } from '@/common/api/systems';
import { type RecentSystem, RecentActivityService } from '@/common/customers/recent-activity';
import { FindNearestCustomerService } from '@/common/customers/find-nearest-customer-service';
import { device } from '@/common/device/device';
import { ModemScheduledUpgradesService } from '@/common/field-work/modem-upgrades';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { ODataService } from '@/common/reports/odata-service';
import { useStates } from '@/common/router/use-states';
import { isForUser } from '@/common/session/allowed';
import { maySignOut } from '@/common/session/may-sign-out';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import { openDialog, Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, reactive, ref } from 'vue';
import ChooseSystem from './choose-system.vue';

const RECENT = RecentActivityService.props.storageKeys.system;
/** In miles. */
const NEAR = 0.25;

type NearSystem = NearCustomer & { customer_name?: string };

/** Finds the systems near the phone. That answer lacks the customers' names, which are read afterwards. */
async function findNear(dealerId: number): Promise<NearSystem[]> {
  const { latitude: Latitude, longitude: Longitude } = await device.position();
  const near = await FindNearestCustomerService.findNearestCustomer(dealerId, { Distance: NEAR, Latitude, Longitude });
  const ids = near.map(({ customer_id }) => customer_id);
  // The names are an extra. If they can't be read, the empty map leaves each customer_name
  // undefined, and the systems found are still offered.
  const names = await ODataService.getCustomerNames(dealerId, ids).catch((failure) => {
    log.error('The names of the customers could not be read', failure);
    return new Map<number, string>();
  });
  return near.map((system) => ({ ...system, customer_name: names.get(system.customer_id) }));
}

export function useDealerHome() {
  const states = useStates();
  const dealerId = UserService.dealer_id!;
  const recentSystems = ref(RecentActivityService.getList(RECENT));

  // The home screen only shows how many there are, and works without them.
  const upgrades = useReading('upgrades', () => ModemScheduledUpgradesService.getScheduledUpgradesForDealer(dealerId), {
    isLater: !isForUser('dealer.3gUpgrade'),
  });
  // With isLater, nothing is requested at setup, so a user who may not open the screen of the
  // requests sends no request for them. The refresh on coming back tests the same right.
  const requests = useReading(
    'requests',
    () => ServiceRequestService.getTechServiceRequest(UserService.user!.person_id),
    { isLater: !isForUser('dealer.workRequests'), failed: '' },
  );
  whenBack(async () => isForUser('dealer.workRequests') && requests.read());

  /** If the user has closed the waiting message, a late answer opens neither a screen nor a dialog. */
  const begin = lastRun();
  // Needs just the two ids, so it takes rows from either dialog. They are turned into text because
  // state parameters are strings.
  const openSystem = ({ id, customer_id }: Pick<RecentSystem, 'id' | 'customer_id'>) =>
    states.go('dealer.customer.controlsystem.controlSystemLanding', {
      dealer_id: String(dealerId),
      customer_id: String(customer_id),
      control_system_id: String(id),
    });

  async function showRecentSystems(): Promise<void> {
    const title = 'Recently Accessed Systems';
    // The dialog gives no system when it is closed without a choice, and then nothing opens.
    const system = await openDialog<RecentSystem>(ChooseSystem, { title, systems: recentSystems.value });
    if (system) await goToRecentSystem(system);
  }

  async function goToRecentSystem(system: RecentSystem): Promise<void> {
    const { id: control_system_id, customer_id } = system;
    const isLate = begin();
    // The answer's content isn't used. The request only shows whether the system can still be read
    // before its screen opens.
    const looking = CustomerControlSystemsV2API.edit({ customer_id, control_system_id });
    try {
      // begin is also handed to the waiting message, which calls it when the user closes it. That
      // starts a new run, so isLate() turns true for this one, and an answer arriving afterwards
      // opens nothing.
      await Popups.busy(named('Error retrieving system', looking), 'Loading...', begin);
    } catch (failure) {
      // A failure after the message was closed ends silently and leaves the list as it is.
      if (isLate()) return;
      // If only the network failed, the system stays in the list.
      if (hasStatus(failure, 403, 404)) RecentActivityService.removeSystem(control_system_id);
      // Reads the list again, so that the next dialog no longer offers a system that was just
      // removed.
      recentSystems.value = RecentActivityService.getList(RECENT);
      throw failure;
    }
    if (!isLate()) await openSystem(system);
  }

  async function findNearestCustomer(): Promise<void> {
    const isLate = begin();
    const finding = named('Error Finding Nearest Customer', findNear(dealerId));
    // A late failure is swallowed here and leaves systems undefined, while one in time goes on to
    // the caller.
    const systems = await Popups.busy(finding, 'Finding Nearest Customers...', begin).catch((failure) => {
      if (!isLate()) throw failure;
    });
    // Covers both late cases: undefined after a failure, and rows that came after the message was
    // closed. An empty array gets past this line, because the user is still waiting and must be
    // told that nothing is near.
    if (!systems || isLate()) return;
    if (!systems.length) {
      await Popups.tell('Nearest Customer(s)', 'No Nearest Customer(s) available');
      return;
    }
    const system = await openDialog<RecentSystem>(ChooseSystem, { title: 'Nearest Customers', systems });
    if (system) await openSystem(system);
  }

  /** What the phone's back button does here, as there is no earlier screen. */
  async function exit(): Promise<void> {
    if (!(await maySignOut())) return; // first, as the next question would cover what has failed
    if (!(await Popups.confirm('Exit Fieldkit', 'Are you sure you want to exit Fieldkit?', 'Exit'))) return;
    // Comes before device.exit, as nothing after the exit can be relied on to run.
    UserService.logout();
    await device.exit();
  }

  // Both counts are 0 until their reading has a value, so 0 can also mean "not known yet".
  // Requests count only while open: of three with the statuses open, closed and open, the screen
  // shows 2.
  return reactive({
    recentSystems,
    numScheduledUpgrades: computed(() => upgrades.value?.length ?? 0),
    numOpenRequests: computed(() => requests.value?.filter(({ Status }) => Status === 'open').length ?? 0),
    showRecentSystems,
    findNearestCustomer,
    exit,
  });
}
