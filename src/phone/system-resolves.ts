import { stateChange } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import '@/common/systems/start-panels';
import { UserService } from '@/common/session/user-service';
import { claimFirst } from './customer/claims';
import { contextLoaded, loading } from './resolves';

interface Params {
  dealer_id: string;
  customer_id: string;
  control_system_id: string;
}

const read = loading(({ customer_id, control_system_id }: Params) =>
  ControlSystemsService.getControlSystem(control_system_id, customer_id, { context: contextLoaded() }),
);

async function load(params: Params): Promise<void> {
  await claimFirst(params); // its question can't be answered behind "Loading..."
  await read(params);
  // Another one, if the user went elsewhere meanwhile.
  UserService.control_system_id = ControlSystemsService.currentControlSystem.control_system_id;
}

let shared: { readonly change?: StateChange; readonly id: string; readonly load: Promise<void> } | undefined;

/** The system that a screen and all below it stand on: those that are entered together share one load. */
export function loadSystem(params: Params): Promise<void> {
  const id = params.control_system_id;
  if (shared?.change !== stateChange || shared?.id !== id) shared = { change: stateChange, id, load: load(params) };
  return shared.load;
}
