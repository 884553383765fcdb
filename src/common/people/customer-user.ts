import { CustomersV2API } from '@/common/api/customers';
import { HttpFailure, isUnanswered } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import { gatherPages, withProgress } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { CustomerUsersV2API, type UserRecord } from '@/common/api/people';
import { lastRead } from '@/common/lib/record-edits';
import { orTellLater } from '@/common/session/cut-off';
import { namedFor, refusal } from '@/common/ui/failures';
import { baseUser, type MergedUser } from './base-user';
import { ADMIN_GRANTS, noGrants } from './editor/permissions';

/**
 * To be put around the deletion of an app user. Who could not be deleted can still sign in, so whoever wanted it reads that
 * on any screen, or after the next sign-in.
 */
export const whileDeletingUser = (email: string, work: () => Promise<unknown>): Promise<void> =>
  namedFor(email, 'error deleting user', orTellLater(`The app user ${email} may still be there`, work));

/** A user of the end-user app, who belongs to one customer. */
export class CustomerUser extends baseUser {
  declare customer_id?: Id;
  declare isNew?: boolean;

  async new(customerId: Id, onProgress?: OnProgress): Promise<{ user: Partial<UserRecord> }> {
    this.customer_id = customerId;
    const answer = await withProgress(CustomerUsersV2API.new({ customer_id: customerId }), onProgress);
    this.extendMe(answer.user);
    this.isNew = true;
    return answer;
  }

  /** If the person already has a login, the cloud generates an e-mail address for this one. */
  create(addToExistingPerson = false, onProgress?: OnProgress): Promise<{ user: UserRecord }> {
    const { customer_id } = this;
    const params = { customer_id, auto_generate_email: addToExistingPerson || undefined };
    const list = () => gatherPages((page) => CustomersV2API.getUsers({ customer_id, ...page }));
    return this.createOnce(
      ['customer', customer_id],
      async () => {
        delete this.errors;
        if (addToExistingPerson) await this.mustBeNewTo(list);
        const answer = await this.reporting(
          withProgress(CustomerUsersV2API.create(this.toJsonForCreate(), params), onProgress),
        );
        this.accept(answer.user);
        return answer;
      },
      list,
    );
  }

  /**
   * While one person gives an administrator more permissions, another one may choose a level that does not allow them.
   */
  protected override settle(next: MergedUser, now: MergedUser): MergedUser {
    const wasAdmin = [now.role, lastRead(this)?.role].includes('admin');
    if (next.role === 'admin' || !wasAdmin) return next;
    return { ...next, access: next.access.map((one) => ({ ...one, ...noGrants(ADMIN_GRANTS) })) };
  }

  /** The cloud would create any number of logins of a person for the same customer. This refuses a second one. */
  private async mustBeNewTo(list: () => Promise<{ user: UserRecord }[]>): Promise<void> {
    const users = await list().catch((failure: unknown) => {
      // Nothing was sent yet, so this must not count as a creation whose answer got lost.
      throw isUnanswered(failure) ? refusal("The customer's app users could not be read. Nobody was added.") : failure;
    });
    if (users.some(({ user }) => user.person_id === this.person_id))
      throw new HttpFailure(422, '', { errors: { person: ['is an app user of this customer already'] } });
  }
}
