import { sameId } from '@/common/lib/model';
import { onceAChange, stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { mustBelongTogether, putSystem, type SystemParams } from '@/common/systems/entering';
import '@/common/systems/start-panels';
import { named } from '@/common/ui/failures';
import { claimFirst } from './customer/claims';
import { loading, orHome, ownerOf } from './resolves';

interface Params {
  dealer_id: string;
  customer_id: string;
  control_system_id: string;
  panel_id?: string;
}

/** If several states open together, the system is read once for all. */
const read = onceAChange(
  ({ control_system_id }) => control_system_id,
  async (params: Params) => {
    const change = stateChange;
    await claimFirst(params, () => stateChange === change); // "Loading..." would cover its question
    const { control_system_id, customer_id } = params;
    return loading(ControlSystemsService.getControlSystem(control_system_id, customer_id, ownerOf(params)));
  },
);

async function open(params: Params): Promise<() => void> {
  const system = await read(params);
  mustBelongTogether(system, params);
  return putSystem(system);
}
/** Reads the system that a screen and all states below it are about. */
export const loadSystem = (params: Params) => orHome(named('The system could not be loaded', open(params)));

/** Between two screens of a system, only the panel in the address may change. Checks that it belongs to the system. */
export async function checkPanel(params: SystemParams): Promise<void> {
  if (sameId(UserService.control_system_id, params.control_system_id))
    mustBelongTogether(ControlSystemsService.currentControlSystem, params);
}
