import { isUnanswered } from '@/common/api/http';
import { CustomerUser } from '@/common/people/customer-user';
import { noGrants } from '@/common/people/editor/permissions';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { named } from '@/common/ui/failures';
import { reactive } from 'vue';

/** The app login that a technician can create along with a new user code. Its password is sent by mail. */
export function newAppUser({ id: panel_id, customer_id }: Pick<controlSystemModel, 'id' | 'customer_id'>) {
  const access = { ...noGrants(), arming_enabled: true, panel_id: Number(panel_id), panel_access: true };
  const user = new CustomerUser({
    email: '',
    first_name: '',
    last_name: '',
    role: null,
    email_clips: false,
    password: null,
    user_permissions: [access],
  });
  user.customer_id = customer_id!;

  /** If there is no answer, the login may exist already. The second call looks for it first. */
  const create = () =>
    user.create().catch((failure: unknown) => {
      if (!isUnanswered(failure)) throw failure;
      return user.create();
    });

  const isOffered = UserService.canCreateUsers();
  return reactive({
    isOffered,
    createUser: false,
    user,
    create: () => named(`The app user ${user.email} could not be created.`, create()),
  });
}
export type AppUser = ReturnType<typeof newAppUser>;
