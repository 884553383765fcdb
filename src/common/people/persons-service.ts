import type { Id } from '@/common/api/odata';
import { type Person, PersonsAPI } from '@/common/api/people';

/** The model of a new login, as far as it matters here. */
interface NewLogin<Answer> {
  email?: string | null;
  password?: string | null;
  passwordConfirm?: string | null;
  hidden?: boolean;
  create(autoGenerateEmail: boolean): Promise<Answer>;
}

/** People, who own one or several logins. */
export const PersonsService = {
  async update(person: Partial<Person>): Promise<void> {
    await PersonsAPI.update({ person }, { id: person.id });
  },

  /** Unlocks the person's own login, and has the cloud send a mail for a new password. */
  async resetAccess(personId: Id, emailAddress: string): Promise<void> {
    await PersonsAPI.resetAccess({}, { id: personId, email: emailAddress });
  },

  /** One more login for the person that the model names. The cloud makes up its address. */
  addLogin<Answer>(user: NewLogin<Answer>): Promise<Answer> {
    Object.assign(user, { email: null, password: null, hidden: true });
    delete user.passwordConfirm;
    return user.create(true);
  },
};
