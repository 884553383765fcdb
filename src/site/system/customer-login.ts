import { wait } from '@/common/lib/wait';
import { createOnce, findIfLost } from '@/common/api/create-once';
import { isUnanswered } from '@/common/api/http';
import type { JobGroup } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import type { TempAppUserStatus, User } from '@/common/api/people';
import { AboutMeV2API } from '@/common/api/sign-in';
import { PROPS } from '@/common/config/props';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { TempAppUserService } from '@/common/people/temp-app-user-service';
import { LoginService } from '@/common/sign-in/login-service';
import { UserService } from '@/common/session/user-service';
import { controlSystemModel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { shallowRef } from 'vue';

type Progress =
  | { readonly is: 'waiting' }
  | { readonly is: 'failed' }
  | { readonly is: 'open'; readonly name: string; readonly address: string; readonly until?: string };

async function findSystem(systemId?: Id): Promise<controlSystemModel> {
  if (!(Number(systemId) > 0)) return ControlSystemsService.currentControlSystem;
  const system = new controlSystemModel({ control_system_id: systemId, customer_id: Number(UserService.customer_id) });
  return system.showControlSystem();
}

const readLogins = async () => (await LoginService.getLoggedInPerson()).map(({ user }) => user);
const isOf = (customerId: Id) => (user: User) =>
  user.accessible_type === 'Customer' && sameId(user.accessible_id, customerId);

/** Finds the temporary login. The user may have other logins of the same customer. */
async function findLogin(customerId: Id, { DestroyJobData: made }: TempAppUserStatus): Promise<User> {
  const own = (await readLogins()).filter(isOf(customerId));
  if (own.length === 1) return own[0];
  const found = await Promise.all(own.map(({ authentication_token: auth_token }) => AboutMeV2API.get({ auth_token })));
  const login = own[found.findIndex(({ user }) => sameId(user.id, made?.TempAppUserId))];
  if (!login) throw new Error('The temporary login is not among those of its person');
  return login;
}

/** How often to look for the login, as the cloud needs some seconds to create it. */
const LOOKS = 10;

/** Orders the login. If the answer gets lost, looks for the login itself. The next try does so, too. */
function order(system: controlSystemModel, known: readonly number[]): Promise<JobGroup | User> {
  async function find(before: readonly number[]): Promise<User | undefined> {
    for (let look = 1; ; look++) {
      const login = (await readLogins()).filter(isOf(system.customer_id!)).find(({ id }) => !before.includes(id));
      if (login || look === LOOKS) return login;
      await wait(PROPS.initialConnectionWatcherInterval);
    }
  }
  const create = () => findIfLost<JobGroup | User>(TempAppUserService.create(system), () => find(known));
  const like = ['temporary login', system.id];
  return createOnce({}, known, { like, isOneOfMany: true, create, find, update: async (login: User) => login });
}

/**
 * Creates a login that shows the system as its customer sees it, and that ends by itself. Calls `refused` if it could
 * not be ordered, and `created` when its creation has ended.
 */
export function useCustomerLogin(systemId: Id | undefined, refused: (failure: unknown) => void, created: () => void) {
  const progress = shallowRef<Progress>({ is: 'waiting' });
  const isLeft = lastRun()();

  async function follow(groupId: Id): Promise<TempAppUserStatus | undefined> {
    while (!isLeft()) {
      await wait(PROPS.initialConnectionWatcherInterval);
      if (isLeft()) return undefined;
      try {
        const status = await TempAppUserService.getStatus(groupId);
        if (!JobSchedulerService.isRunningStatus(status.CreateJobStatus)) return status;
      } catch (failure) {
        // The cloud goes on creating the login.
        if (!isUnanswered(failure)) throw failure;
      }
    }
    return undefined;
  }

  async function start(): Promise<void> {
    let system: controlSystemModel;
    let made: JobGroup | User;
    try {
      const [found, logins] = await Promise.all([findSystem(systemId), readLogins()]);
      if (isLeft()) return;
      system = found;
      made = await order(
        system,
        logins.map(({ id }) => id),
      );
    } catch (failure) {
      if (!isLeft()) refused(failure);
      return;
    }
    if (isLeft()) return;
    const open = ({ authentication_token }: User, until?: string) => {
      const address = `${PROPS.hearthviewUrl}/systems/${system.id}?auth_token=${encodeURIComponent(authentication_token)}`;
      progress.value = { is: 'open', name: system.name ?? '', address, until };
    };
    try {
      if ('authentication_token' in made) {
        created();
        return open(made);
      }
      const status = await follow(made.Id);
      if (!status || isLeft()) return;
      created();
      open(await findLogin(system.customer_id!, status), status.DestroyJobData?.DestructionTime);
    } catch (failure) {
      log.error(failure);
      progress.value = { is: 'failed' };
    }
  }
  void start();

  return progress;
}
