/*
 * Adds a dealer's calls to the base login: new() fills the record with the values the cloud starts
 * from, and create() sends it and accepts the answer.
 */
import { gatherPages } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { DealerUserAPI, type UserRecord } from '@/common/api/people';
import { baseUser } from './base-user';

/** A login of one of the dealer's people. */
export class dealerUser extends baseUser {
  constructor(record?: ConstructorParameters<typeof baseUser>[0]) {
    super(record);
    // The base constructor has already copied the record. This second pass hands over the
    // picture's address with the time added.
    if (record) this.extendMe(record);
  }

  async new(dealer_id: Id): Promise<{ user: Partial<UserRecord> }> {
    const answer = await DealerUserAPI.new({ dealer_id });
    this.extendMe(answer.user);
    return answer;
  }

  create(dealer_id: Id): Promise<{ user: UserRecord }> {
    return this.createOnce(
      ['dealer', dealer_id],
      async () => {
        const answer = await DealerUserAPI.create(this.toJsonForCreate(), { dealer_id });
        this.accept(answer.user);
        return answer;
      },
      () => gatherPages((page) => DealerUserAPI.getUsers({ dealer_id, ...page })),
    );
  }
}
