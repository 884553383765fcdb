import { HttpFailure } from '@/common/api/http';
import { sameId } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { leaveSystem } from '@/common/systems/current-system';
import { loadOnce, mustBelongTogether, NEW, type SystemParams } from '@/common/systems/entering';
import '@/common/systems/start-panels';
import { roleAllowsPanel } from './login/limits';
import { enter, followDealer } from './resolves';

type Way = 'showControlSystem' | 'getControlSystem';

/** From one screen of a system to the next its dealer stays. */
function contextOf(customer_id: string): Promise<unknown> | undefined {
  const { dealerInfo, customerInfo } = UserService;
  const isThere =
    dealerInfo?.id && [dealerInfo.initKeys.customer_id, customerInfo?.id].every((id) => sameId(id, customer_id));
  return isThere ? Promise.resolve() : undefined;
}

async function load(how: Way, params: SystemParams): Promise<void> {
  const { customer_id, control_system_id = NEW } = params;
  if (!/^(\d+|new)$/.test(control_system_id)) throw new HttpFailure(404);
  await loadOnce(params, () =>
    ControlSystemsService[how](control_system_id, customer_id, { context: contextOf(customer_id) }),
  );
}

function use(params: SystemParams): void {
  try {
    mustBelongTogether(params);
  } catch (failure) {
    leaveSystem();
    throw failure;
  }
  followDealer();
}

const init = (how: Way) => (params: SystemParams) =>
  enter(
    load(how, params).then(() => use(params)),
    () => {},
  );

/** A system to be looked at. */
export const systemViewInit = init('showControlSystem');
/** A system to be edited, or a blank one. */
export const systemEditInit = init('getControlSystem');

/** What a role allows depends on the panel, which may be there from the page before. */
export function roleInit(params: SystemParams) {
  async function check(): Promise<void> {
    if (!sameId(UserService.controlSystem?.id, params.control_system_id)) await load('showControlSystem', params);
    if (roleAllowsPanel(stateChange!.next)) return;
    UserService.logout();
    throw new HttpFailure(404);
  }
  return enter(check(), () => {});
}
