import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { PersonUsersService } from '@/common/people/person-users-service';
import { nameIn } from '@/common/programming/item-keys';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import type { Item } from '@/common/programming/types';

/** With more users than this, only the first page of their list is read, and nobody is named. */
const MOST_READ = 99;

/** The users whose codes the panel has. Undefined if they are not known, or very many. */
async function usersOf(panel_id: Id): Promise<string[] | undefined> {
  try {
    const { user_codes } = await PanelProgrammingService.get('user_codes', { panel_id, pageSize: MOST_READ });
    const users = user_codes as Item[];
    return users.length < MOST_READ ? users.map((user) => nameIn(user) || `User ${Number(user.number)}`) : undefined;
  } catch (failure) {
    if (hasStatus(failure, 404)) return []; // no panel, only cameras
    log.debug('The users of the panel are not known', failure);
    return undefined;
  }
}

async function hasAppUsers(customerId: Id): Promise<boolean> {
  const users = await PersonUsersService.getByCustomerId(customerId).catch(log.debug);
  return users?.length !== 0;
}

/** Who can still use a system after it was moved away from this customer, and who no longer can. */
export async function accessAfterMove(systemId: Id, customerId: Id): Promise<string> {
  const [users, isTakenAway] = await Promise.all([usersOf(systemId), hasAppUsers(customerId)]);
  const codes = users ? firstFew(users) : 'all that its panel has';
  return [
    codes && `These user codes go on working until somebody deletes them: ${codes}.`,
    isTakenAway && "The former customer's app users lose access.",
  ]
    .filter(Boolean)
    .join(' ');
}
