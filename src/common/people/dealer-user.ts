import { DealerUserAPI, type UserRecord } from '@/common/api/people';
import { UserService } from '@/common/session/user-service';
import { baseUser } from './base-user';

/** One of the people of the dealer in context. */
export class dealerUser extends baseUser {
  constructor(record?: ConstructorParameters<typeof baseUser>[0]) {
    super(record);
    if (record) this.extendMe(record);
  }

  async new(): Promise<{ user: Partial<UserRecord> }> {
    const answer = await DealerUserAPI.new({ dealer_id: UserService.dealerInfo?.id });
    this.extendMe(answer.user);
    return answer;
  }

  create(): Promise<{ user: UserRecord }> {
    const { dealerInfo } = UserService;
    return this.createOnce(
      async () => {
        const answer = await DealerUserAPI.create(this.toJsonForCreate(), { dealer_id: dealerInfo?.id });
        this.extendMe(answer.user);
        return answer;
      },
      async () => (await dealerInfo?.getPersonnel()) ?? [],
    );
  }
}
