import { hasStatus } from '@/common/api/http';
import { DealerUserAPI, type UserRecord } from '@/common/api/people';
import { same } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';
import { baseUser } from './base-user';

/** Whose creation got no answer. They may be there all the same. */
const unanswered = new WeakSet<object>();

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

  async create(): Promise<{ user: UserRecord }> {
    if (unanswered.has(this) && (await this.findMade())) return this.update();
    try {
      const answer = await DealerUserAPI.create(this.toJsonForCreate(), { dealer_id: UserService.dealerInfo?.id });
      this.extendMe(answer.user);
      return answer;
    } catch (failure) {
      if (hasStatus(failure, -1)) unanswered.add(this);
      throw failure;
    }
  }

  private async findMade(): Promise<boolean> {
    const { email, first_name, last_name, role } = this;
    const people = (await UserService.dealerInfo?.getPersonnel()) ?? [];
    const made = people.find(({ user }) =>
      same([user.email, user.first_name, user.last_name], [email, first_name, last_name]),
    );
    if (!made) return false;
    await this.get(made.user.id);
    Object.assign(this, { role });
    return true;
  }
}
