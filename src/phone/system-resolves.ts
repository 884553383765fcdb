import type { Id } from '@/common/api/odata';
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

let underWay: { readonly id: Id; readonly load: Promise<unknown> } | undefined;

const read = loading(({ customer_id, control_system_id }: Params) =>
  ControlSystemsService.getControlSystem(control_system_id, customer_id, { context: contextLoaded() }),
);

async function load(params: Params): Promise<void> {
  await claimFirst(params); // its question can't be answered behind "Loading..."
  await read(params);
  UserService.control_system_id = params.control_system_id;
}

/** The system that all screens below stand on. */
export async function loadSystem(params: Params): Promise<void> {
  const one = { id: params.control_system_id, load: load(params) };
  underWay = one;
  try {
    await one.load;
  } finally {
    if (underWay === one) underWay = undefined;
  }
}

/** What is edited is read anew, unless that is being done for the screens above. */
export const loadSystemToEdit = (params: Params): Promise<unknown> =>
  underWay?.id === params.control_system_id ? underWay.load : loadSystem(params);
