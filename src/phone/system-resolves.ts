import { sameId } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { loadOnce, mustBelongTogether, type SystemParams } from '@/common/systems/entering';
import '@/common/systems/start-panels';
import { claimFirst } from './customer/claims';
import { contextLoaded, loading } from './resolves';

interface Params {
  dealer_id: string;
  customer_id: string;
  control_system_id: string;
  panel_id?: string;
}

const read = loading(({ customer_id, control_system_id }: Params) =>
  ControlSystemsService.getControlSystem(control_system_id, customer_id, { context: contextLoaded() }),
);

async function load(params: Params): Promise<void> {
  const change = stateChange;
  const isWanted = () => stateChange === change;
  const mustStillBeWanted = () => {
    if (!isWanted()) throw 'STALE_STATE_CALL';
  };
  await claimFirst(params, isWanted); // its question can't be answered behind "Loading..."
  mustStillBeWanted();
  await read(params);
  mustStillBeWanted();
  mustBelongTogether(params);
}

/** The system that a screen and all below it stand on. */
export const loadSystem = (params: Params): Promise<unknown> => loadOnce(params, () => load(params));

/** From one screen of a system to the next only the panel in the address may change. */
export async function checkPanel(params: SystemParams): Promise<void> {
  if (sameId(UserService.control_system_id, params.control_system_id)) mustBelongTogether(params);
}
