import { refusal } from '@/common/ui/failures';
import { readUser } from './current-user';
import { UserService } from './user-service';

const DELETING = { canDeleteSystems: 'systems', canDeleteCustomers: 'customers' } as const;

/**
 * Rejects if the user has lost the right since signing in. To be called before other things are deleted that belong to
 * the record.
 */
export async function mustStillHaveRight(right: keyof typeof DELETING): Promise<void> {
  const me = UserService.at({ user: await readUser() });
  if (!me[right]()) throw refusal(`You are not allowed to delete ${DELETING[right]} now. Nothing was deleted.`);
}
