import { hasStatus, HttpFailure } from '@/common/api/http';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { isEdited } from '@/common/lib/record-edits';
import { onceAChange, stateChange, states } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { reopening } from '@/common/session/reopening';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { belongTogether, mustBelongTogether, NEW, putSystem, type SystemParams } from '@/common/systems/entering';
import '@/common/systems/start-panels';
import { roleAllowsPanel } from './login/limits';
import { enter, ownerOf, putOwner } from './resolves';

type Way = 'showControlSystem' | 'getControlSystem';

/** Screens that open together share one read. */
const read = onceAChange(
  ({ control_system_id }) => control_system_id,
  async ({ customer_id, control_system_id = NEW }: SystemParams, way: Way) => {
    if (!/^(\d+|new)$/.test(control_system_id)) throw new HttpFailure(404);
    const owner = ownerOf(customer_id);
    const system = ControlSystemsService[way](control_system_id, customer_id, owner);
    const [{ dealer, customer }, controlSystem] = await Promise.all([owner, system]);
    return { dealer, customer, controlSystem };
  },
);

/** If a colleague has moved the system to another customer, the link is outdated. This opens the new address. */
async function follow({ customer_id }: controlSystemModel, { next, nextParams }: StateChange): Promise<void> {
  await states.go(next as 'app.control_system', { ...nextParams, customer_id: String(customer_id) });
}

async function load(params: SystemParams, way: Way): Promise<() => void> {
  const change = stateChange!;
  const { dealer, customer, controlSystem } = await read(params, way);
  if (!sameId(controlSystem.customer_id, params.customer_id)) {
    if (stateChange === change) await follow(controlSystem, change);
    return () => {};
  }
  mustBelongTogether(controlSystem, params);
  const put = putSystem(controlSystem);
  return () => {
    putOwner(dealer, customer);
    put();
  };
}

/**
 * The system of the previous page, if this page is about the same one and it has no unsaved edits. Not after a change of
 * rights, as the user may not be allowed to see it any more.
 */
function openOne(params: SystemParams): controlSystemModel | undefined {
  const { currentControlSystem: system } = ControlSystemsService;
  const isOpen =
    !reopening.isOn &&
    sameId(UserService.control_system_id, params.control_system_id) &&
    sameId(UserService.customer_id, params.customer_id);
  return isOpen && !isEdited(system) && belongTogether(system, params) ? system : undefined;
}

const readBeside = onceAChange(
  (system) => system,
  async ({ id, customer_id }: controlSystemModel) => {
    const change = stateChange;
    try {
      await ControlSystemsService.showControlSystem(id!, customer_id!);
    } catch (failure) {
      log.debug('The open system could not be read again', failure);
      if (hasStatus(failure, 404) && stateChange === change) await states.go('page.404');
    }
  },
);

/**
 * For pages that show a system. If it is already open, its next page appears at once, and the system is read again in
 * the background.
 */
export function systemViewInit(params: SystemParams) {
  const system = openOne(params);
  if (!system) return enter(load(params, 'showControlSystem'), (put) => put());
  return () => void readBeside(system);
}
/** For pages that edit a system or create a new one. */
export const systemEditInit = (params: SystemParams) => enter(load(params, 'getControlSystem'), (put) => put());

/** The rights of a role depend on the panel, which may already be there from the previous page. */
export function roleInit(params: SystemParams) {
  const change = stateChange!;
  async function judged(): Promise<typeof UserService> {
    if (sameId(UserService.control_system_id, params.control_system_id)) return UserService;
    const { dealer: dealerInfo, controlSystem } = await read(params, 'showControlSystem');
    return UserService.at({ dealerInfo, controlSystem });
  }
  async function check(): Promise<void> {
    const me = await judged();
    if (stateChange !== change || roleAllowsPanel(change.next, me)) return;
    UserService.logout();
    throw new HttpFailure(404);
  }
  return enter(check(), () => {});
}
