import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { ClientEventsService } from '@/common/connections/client-events';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { PersonUsersService } from '@/common/people/person-users-service';
import { nameIn } from '@/common/programming/item-keys';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import type { Item } from '@/common/programming/types';

const { initialConnection } = ClientEventsService;

/** With more users than this, only the first page of their list is read, and nobody is named. */
const MOST_READ = 99;

/** Whose codes the panel has, as far as the cloud knows. Empty if it has none. */
async function tellCodes(panel_id: Id): Promise<string> {
  const go = 'go on working until somebody deletes them';
  try {
    const [{ user_codes }] = await Promise.all([
      PanelProgrammingService.get('user_codes', { panel_id, pageSize: MOST_READ }),
      initialConnection.getEvents(panel_id),
    ]);
    if (!initialConnection.hasBeenEstablished(panel_id))
      return `The panel was never connected, so its user codes are not known. They ${go}.`;
    const users = user_codes as Item[];
    const names = users.map((user) => nameIn(user) || `User ${Number(user.number)}`);
    if (names.length < MOST_READ) return names.length ? `These user codes ${go}: ${firstFew(names)}.` : '';
  } catch (failure) {
    if (hasStatus(failure, 404)) return ''; // no panel, only cameras
    log.debug('The users of the panel are not known', failure);
  }
  return `These user codes ${go}: all that its panel has.`;
}

async function hasAppUsers(customerId: Id): Promise<boolean> {
  const users = await PersonUsersService.getByCustomerId(customerId).catch(log.debug);
  return users?.length !== 0;
}

/** Who can still use a system after it was moved away from this customer, and who no longer can. */
export async function accessAfterMove(systemId: Id, customerId: Id): Promise<string> {
  const [codes, isTakenAway] = await Promise.all([tellCodes(systemId), hasAppUsers(customerId)]);
  return [codes, isTakenAway && "The former customer's app users lose access."].filter(Boolean).join(' ');
}
