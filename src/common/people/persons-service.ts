import type { Id } from '@/common/api/odata';
import { type Person, PersonsAPI } from '@/common/api/people';

/** The parts of a new login that are needed here. */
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

  /** Unlocks the person's own login, and makes the cloud send a mail for setting a new password. */
  async resetAccess(personId: Id, emailAddress: string): Promise<void> {
    await PersonsAPI.resetAccess({}, { id: personId, email: emailAddress });
  },

  /** Creates a further login for a known person. The cloud generates its e-mail address. */
  addLogin<Answer>(user: NewLogin<Answer>): Promise<Answer> {
    Object.assign(user, { email: null, password: null, hidden: true });
    delete user.passwordConfirm;
    return user.create(true);
  },
};
