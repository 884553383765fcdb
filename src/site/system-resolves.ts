import { HttpFailure } from '@/common/api/http';
import { sameId } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import '@/common/systems/start-panels';
import { roleAllowsPanel } from './login/limits';
import { enter, followDealer } from './resolves';

const NEW = 'new';
type Way = 'showControlSystem' | 'getControlSystem';
export interface SystemParams {
  customer_id: string;
  control_system_id?: string;
  panel_id?: string;
}

/** Screens that are entered together stand on one load. */
let shared: { readonly change: StateChange; readonly id: string; readonly load: Promise<unknown> } | undefined;

/** From one screen of a system to the next its dealer stays. */
function contextOf(customer_id: string): Promise<unknown> | undefined {
  const { dealerInfo, customerInfo } = UserService;
  const isThere =
    dealerInfo?.id && [dealerInfo.initKeys.customer_id, customerInfo?.id].every((id) => sameId(id, customer_id));
  return isThere ? Promise.resolve() : undefined;
}

async function load(how: Way, { customer_id, control_system_id = NEW }: SystemParams): Promise<void> {
  if (!/^(\d+|new)$/.test(control_system_id)) throw new HttpFailure(404);
  if (shared?.change !== stateChange || shared?.id !== control_system_id) {
    const work = ControlSystemsService[how](control_system_id, customer_id, { context: contextOf(customer_id) });
    shared = { change: stateChange!, id: control_system_id, load: work };
  }
  await shared!.load;
}

/** An address may name things that are there, but do not belong together. */
function belongsTogether({ customer_id, panel_id }: SystemParams): boolean {
  const system = ControlSystemsService.currentControlSystem;
  const isItsPanel = panel_id === undefined || system.panels.some(({ id }) => sameId(id, panel_id));
  return isItsPanel && sameId(system.customer_id, customer_id);
}

function use(params: SystemParams): void {
  if (!belongsTogether(params)) {
    UserService.setControlSystem();
    throw new HttpFailure(404);
  }
  followDealer();
  UserService.customer_id = params.customer_id;
  UserService.control_system_id = params.control_system_id ?? NEW;
}

const init = (how: Way) => (params: SystemParams) => enter(load(how, params), () => use(params));

/** A system to be looked at. */
export const systemViewInit = init('showControlSystem');
/** A system to be edited, or a blank one. */
export const systemEditInit = init('getControlSystem');

/** What a role allows depends on the panel, which may be there from the page before. */
export function roleInit(params: SystemParams): Promise<void> {
  const isThere = sameId(UserService.controlSystem?.id, params.control_system_id);
  return enter(isThere ? Promise.resolve() : load('showControlSystem', params), () => {
    if (roleAllowsPanel(stateChange!.next)) return;
    UserService.logout();
    throw new HttpFailure(404);
  });
}
