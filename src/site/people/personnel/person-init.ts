import { HttpFailure } from '@/common/api/http';
import { sameId } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';
import { enter } from '../../resolves';

async function check(user_id: string): Promise<void> {
  if (!sameId(user_id, UserService.user?.id) && !UserService.canViewPersonnel()) throw new HttpFailure(404);
}

/** All users may open their own record, and some those of their colleagues. */
export const personInit = ({ user_id }: { user_id: string }) => enter(check(user_id), () => {});
