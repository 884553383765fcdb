import { CustomerUser } from '@/common/people/customer-user';
import { noGrants } from '@/common/people/editor/permissions';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { reactive } from 'vue';

/** The login for the end-user app that somebody may get along with a new user code. Its password comes by mail. */
export function newAppUser() {
  const { customer_id, panel_id } = UserService;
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

  const isOffered = UserService.canCreateUsers();
  return reactive({
    isOffered,
    createUser: false,
    user,
    async create(): Promise<void> {
      try {
        await user.create();
      } catch (json) {
        alerts.push({ type: 'error', text: `The app user ${user.email} could not be created.`, json });
      }
    },
  });
}
export type AppUser = ReturnType<typeof newAppUser>;
