import { wait } from '@/common/lib/wait';
import type { Id } from '@/common/api/odata';
import type { TempAppUserStatus, User } from '@/common/api/people';
import { AboutMeV2API } from '@/common/api/sign-in';
import { PROPS } from '@/common/config/props';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { TempAppUserService } from '@/common/people/temp-app-user-service';
import { LoginService } from '@/common/sign-in/login-service';
import { UserService } from '@/common/session/user-service';
import { controlSystemModel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { shallowRef } from 'vue';

const RUNNING = ['new', 'created', 'acquired', 'started', 'running'];

type Progress =
  | { readonly is: 'waiting' }
  | { readonly is: 'failed' }
  | { readonly is: 'open'; readonly name: string; readonly address: string; readonly until?: string };

async function findSystem(systemId?: Id): Promise<controlSystemModel> {
  if (!(Number(systemId) > 0)) return ControlSystemsService.currentControlSystem;
  const system = new controlSystemModel({ control_system_id: systemId, customer_id: Number(UserService.customer_id) });
  return system.showControlSystem();
}

/** Who asked may have logins of this customer's beside the temporary one. */
async function findLogin(customerId: Id, { DestroyJobData: made }: TempAppUserStatus): Promise<User> {
  const all = (await LoginService.getLoggedInPerson()).map(({ user }) => user);
  const own = all.filter((user) => user.accessible_type === 'Customer' && sameId(user.accessible_id, customerId));
  if (own.length === 1) return own[0];
  const found = await Promise.all(own.map(({ authentication_token: auth_token }) => AboutMeV2API.get({ auth_token })));
  const login = own[found.findIndex(({ user }) => sameId(user.id, made?.TempAppUserId))];
  if (!login) throw new Error('The temporary login is not among those of its person');
  return login;
}

/**
 * Makes a login that sees the system as its customer does, and ends by itself. `refused` hears that none could be
 * asked for, `created` that its making has ended.
 */
export function useCustomerLogin(systemId: Id | undefined, refused: () => void, created: () => void) {
  const progress = shallowRef<Progress>({ is: 'waiting' });
  const isLeft = lastRun()();

  async function follow(groupId: Id): Promise<TempAppUserStatus | undefined> {
    while (!isLeft()) {
      await wait(PROPS.initialConnectionWatcherInterval);
      if (isLeft()) return undefined;
      const status = await TempAppUserService.getStatus(groupId);
      if (!RUNNING.includes(status.CreateJobStatus)) return status;
    }
    return undefined;
  }

  async function start(): Promise<void> {
    let system: controlSystemModel;
    let group: { Id: Id };
    try {
      system = await findSystem(systemId);
      if (isLeft()) return;
      group = await TempAppUserService.create(system);
    } catch (failure) {
      log.error(failure);
      if (!isLeft()) refused();
      return;
    }
    try {
      const status = await follow(group.Id);
      if (!status || isLeft()) return;
      created();
      const login = await findLogin(system.customer_id!, status);
      progress.value = {
        is: 'open',
        name: system.name ?? '',
        address: `${PROPS.hearthviewUrl}/systems/${system.id}?auth_token=${encodeURIComponent(login.authentication_token)}`,
        until: status.DestroyJobData?.DestructionTime,
      };
    } catch (failure) {
      log.error(failure);
      progress.value = { is: 'failed' };
    }
  }
  void start();

  return progress;
}
