import { HttpFailure } from '@/common/api/http';
import { sameId } from '@/common/lib/model';
import { onceAChange, stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { mustBelongTogether, NEW, putSystem, type SystemParams } from '@/common/systems/entering';
import '@/common/systems/start-panels';
import { roleAllowsPanel } from './login/limits';
import { enter, ownerOf, putOwner } from './resolves';

type Way = 'showControlSystem' | 'getControlSystem';

/** Screens that are entered together stand on one load. */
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

async function load(params: SystemParams, way: Way): Promise<() => void> {
  const { dealer, customer, controlSystem } = await read(params, way);
  mustBelongTogether(controlSystem, params);
  const put = putSystem(controlSystem);
  return () => {
    putOwner(dealer, customer);
    put();
  };
}

/** A system to be looked at. */
export const systemViewInit = (params: SystemParams) => enter(load(params, 'showControlSystem'), (put) => put());
/** A system to be edited, or a blank one. */
export const systemEditInit = (params: SystemParams) => enter(load(params, 'getControlSystem'), (put) => put());

/** What a role allows depends on the panel, which may be there from the page before. */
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
