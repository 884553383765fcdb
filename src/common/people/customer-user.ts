import { CustomersV2API } from '@/common/api/customers';
import { HttpFailure, isUnanswered } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import { gatherPages, notifying } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { CustomerUsersV2API, type UserRecord } from '@/common/api/people';
import { refusal } from '@/common/ui/failures';
import { baseUser } from './base-user';

/** Somebody who uses the end-user app for one customer. */
export class CustomerUser extends baseUser {
  declare customer_id?: Id;
  declare isNew?: boolean;

  async new(customerId: Id, onProgress?: OnProgress): Promise<{ user: Partial<UserRecord> }> {
    this.customer_id = customerId;
    const answer = await notifying(CustomerUsersV2API.new({ customer_id: customerId }), onProgress);
    this.extendMe(answer.user);
    this.isNew = true;
    return answer;
  }

  /** For a person who has a login already the cloud makes up an address for this one. */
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
          notifying(CustomerUsersV2API.create(this.toJsonForCreate(), params), onProgress),
        );
        this.accept(answer.user);
        return answer;
      },
      list,
    );
  }

  /** The cloud gives a person any number of logins for one customer. */
  private async mustBeNewTo(list: () => Promise<{ user: UserRecord }[]>): Promise<void> {
    const users = await list().catch((failure: unknown) => {
      // Nothing was sent yet: this is no creation without an answer.
      throw isUnanswered(failure) ? refusal("The customer's app users could not be read. Nobody was added.") : failure;
    });
    if (users.some(({ user }) => user.person_id === this.person_id))
      throw new HttpFailure(422, '', { errors: { person: ['is an app user of this customer already'] } });
  }
}
