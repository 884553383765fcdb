import { hasStatus, isRefusal } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { editedFields, editedRecord } from '@/common/api/keep-edits';
import type { Grants, Person } from '@/common/api/people';
import type { PersonUserRow } from '@/common/api/report-rows';
import { inTurn, saveEdits } from '@/common/api/save-edits';
import { Customer } from '@/common/customers/customer';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { type EditedRecord, keepRecord, together } from '@/common/forms/keep-record';
import { log } from '@/common/lib/log';
import { followChoice } from '@/common/lib/follow-choice';
import { sameId } from '@/common/lib/model';
import { lastRead, noteRead, saysSame } from '@/common/lib/record-edits';
import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import { DealerDefaultsService } from '@/common/templates/dealer-defaults-service';
import { named, showFailure } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import type { Entry } from '@/common/widgets/entries';
import { computed, reactive, ref, shallowRef, watch } from 'vue';
import { isAddress, type PermissionEntry } from '../base-user';
import { CustomerUser } from '../customer-user';
import { PersonUsersService } from '../person-users-service';
import { PersonsService } from '../persons-service';
import { ADMIN_GRANTS, GRANT_KINDS, hasPanel, noGrants, prepareRows, setGrant } from './permissions';

export type UserEdit = ReturnType<typeof useUserEdit>;
type Ways = Pick<Parameters<typeof useEditor>[1], 'mayEdit' | 'leave' | 'back'>;

export const NOT_SAVED = 'The app user could not be saved.';
export const SAVED = 'The app user was saved.';

/** How a new app user gets a login. */
interface Way {
  /** An existing person, or null as long as none is chosen. Missing for a new person. */
  readonly existing?: PersonUserRow | null;
  readonly hasRandomPassword: boolean;
}

const nobody = (): Partial<Person> => ({ id: undefined, email_address: '', first_name: '', last_name: '' });
const byPanel = (rows: readonly PermissionEntry[]) => Object.fromEntries(rows.map((row) => [row.panel_id, row]));

/** The editor for an app user of the current customer. Without an id, for a new one. */
export function useUserEdit(form: Form, userId: Id | undefined, ways: Ways) {
  const customer_id = UserService.customer_id!;
  const dealer_id = UserService.dealer_id!;
  const who = userId ?? 'a new app user'; // unsaved text is put back only for the same app user

  const user = new CustomerUser();
  /** The person who owns the login. As long as the id is missing, names and e-mail address can't be changed. */
  const person = reactive(nobody());
  /** An existing login of the person who gets a further one. */
  const chosen = shallowRef<PersonUserRow | null>(null);
  const createWithExistingAddress = ref(false);
  const password = reactive({ random: true, wanted: '', again: '' });

  const systems = useReading('systems', () => ODataService.getControlSystems(dealer_id, customer_id), {
    failed: 'error getting systems',
  });
  const rows = (): PermissionEntry[] => user.user_permissions ?? [];
  const storedRows = (): PermissionEntry[] => lastRead(user)?.user_permissions ?? [];
  /** The permissions from the cloud don't contain the names of the systems. */
  const prepared = (some: readonly PermissionEntry[]) => (systems.value ? prepareRows(some, systems.value) : [...some]);
  /** To be called with every record from the cloud. */
  function prepare(): void {
    user.user_permissions = prepared(rows());
  }
  watch(() => systems.value, prepare);

  function setPerson(now: Partial<Person>): void {
    Object.assign(person, nobody(), now);
    noteRead(person);
  }

  /** The other customers for whom the same person has an app login. */
  async function readPerson(): Promise<{ id: number; name: string }[]> {
    const { id, person_id, email, first_name, last_name, hidden } = user;
    // The reporting service learns of changes only later, so the login's own data is used first. A login that was added
    // to a person has another e-mail address, and can't be used for this.
    setPerson({ id: hidden ? undefined : person_id, email_address: email, first_name, last_name });
    const row = await named('error retrieving existing users', PersonUsersService.getByUserId(id!));
    if (!row) return [];
    if (hidden) setPerson({ ...person, id: row.person_id, email_address: row.person_email_address });
    const logins = await named('error retrieving linked users', PersonUsersService.getByPersonId(row.person_id));
    const others = logins.filter((one) => one.customer_id && one.customer_id !== user.accessible_id);
    const byId = new Map(others.map((one) => [one.customer_id!, { id: one.customer_id!, name: one.customer_name! }]));
    return [...byId.values()];
  }
  const customers = useReading('linked users', readPerson, { isLater: true });

  async function isThere(id: Id): Promise<boolean> {
    try {
      await user.get(id);
    } catch (failure) {
      if (hasStatus(failure, 404)) return false;
      throw failure;
    }
    // Among the systems of another customer, all permissions of the user would count as removed.
    return user.accessible_type === 'Customer' && sameId(user.accessible_id, customer_id);
  }
  /** Whether a new app user may read the reports of the systems that they get access to. */
  let isReader = false;
  /** Applies the dealer's defaults for new app users. Without any, they start without permissions. */
  async function begin(): Promise<void> {
    const reading = DealerDefaultsService.getDealerDefaults(dealer_id, 'app_user_defaults', null).catch((failure) => {
      if (isRefusal(failure)) log.debug('The dealer has no defaults for new app users', failure);
      else showFailure(failure, "The dealer's settings for new app users could not be read");
    });
    await user.new(customer_id);
    const defaults = await reading;
    if (defaults) {
      user.email_clips = defaults.email_clips;
      isReader = defaults.reports_enabled;
    }
    noteRead(user);
  }
  function choosePerson(row: PersonUserRow | null): void {
    const isSame = row !== null && row.person_id === chosen.value?.person_id;
    chosen.value = row;
    if (isSame) return; // the names may have been corrected meanwhile
    setPerson(row ? PersonUsersService.convertToVLAPIPerson(row) : nobody());
    Object.assign(user, { first_name: person.first_name, last_name: person.last_name });
  }
  const storedRow = ({ panel_id }: PermissionEntry) => storedRows().find((row) => row.panel_id === panel_id);
  /** Another authority level takes away the permissions of administrators. The stored one gives them back. */
  function followLevel(row: PermissionEntry): void {
    const isStored = saysSame(user.role, lastRead(user)?.role);
    followChoice(row, { stored: storedRow(row), isStored, sets: noGrants(ADMIN_GRANTS) });
  }
  function setAccess(row: PermissionEntry, isOn: boolean): void {
    if (row.panel_access === isOn) return;
    const stored = storedRow(row);
    row.panel_access = isOn;
    followChoice(row, { stored, isStored: isOn, sets: noGrants() });
    if (isOn) followLevel(row);
    if (isOn && !stored) row.reports_enabled = isReader && hasPanel(row);
  }
  const setAllAccess = (isOn: boolean) => {
    for (const row of rows()) if (row.system_name !== undefined) setAccess(row, isOn);
  };

  /** Null if the customer has no such app user. */
  async function read(): Promise<CustomerUser | null> {
    if (!userId) await begin();
    else if (await isThere(userId)) await customers.read();
    else return null;
    prepare();
    return user;
  }
  const reading = useReading('app user', read, { failed: 'The app user could not be loaded.' });

  const way: EditedRecord = {
    record: user,
    changes: () => ({
      ...(chosen.value && { existing: chosen.value }),
      ...(!password.random && { hasRandomPassword: false }),
    }),
    take: (): Way => ({
      ...(createWithExistingAddress.value && { existing: chosen.value }),
      hasRandomPassword: password.random,
    }),
    put({ existing, hasRandomPassword }: Way) {
      password.random = hasRandomPassword;
      createWithExistingAddress.value = existing !== undefined;
      if (existing) choosePerson(existing);
    },
  };
  /** The permissions by panel, so that a colleague's changes to the same list stay. */
  function rights(): EditedRecord {
    const now = byPanel(rows());
    const edited = editedRecord(now, () => byPanel(prepared(storedRows())));
    return {
      ...edited,
      put(changes) {
        edited.put(changes);
        user.user_permissions = prepared(Object.values(now));
      },
    };
  }
  keepRecord(form, () => {
    if (!reading.value) return undefined;
    return together({
      way,
      login: editedFields(user, ['role', 'email_clips']),
      person: editedRecord(person),
      rights: rights(),
    });
  });

  /**
   * Creates a login for a new person, or a further one for the chosen person. Resets what an earlier, refused try has
   * set.
   */
  async function createUser(): Promise<void> {
    if (createWithExistingAddress.value) {
      user.person_id = person.id;
      await named('error adding login', PersonsService.addLogin(user));
      return;
    }
    const { email_address: email, first_name, last_name } = person;
    const secret = password.random ? null : password.wanted;
    Object.assign(user, { email, first_name, last_name, password: secret, person_id: undefined, hidden: false });
    await user.create();
    setPerson({ ...person, id: user.person_id });
  }

  /** Sends only what was edited here, as other data from the reporting service may be old. */
  async function savePerson(): Promise<void> {
    if (!person.id) return;
    const { email, first_name, last_name, hidden } = user; // as saved with the login
    const saving = saveEdits(`person ${person.id}`, person, {
      read: async () => ({ ...lastRead(person), first_name, last_name, ...(!hidden && { email_address: email }) }),
      write({ id, ...next }, now: Partial<Person>) {
        const edited = Object.entries(next).filter(([name, value]) => value !== now[name as keyof Person]);
        return PersonsService.update({ id, ...Object.fromEntries(edited) });
      },
    });
    await named('Error saving person', saving);
    if (hidden) return;
    user.email = person.email_address;
    noteRead(user, { ...lastRead(user), email: user.email });
  }

  /**
   * Systems that were moved to another customer lose their access now. New systems that the reporting service does not
   * know yet keep it.
   */
  async function keepNewSystems(): Promise<void> {
    const unknown = rows().filter(({ system_name, panel_access }) => !system_name && panel_access === false);
    if (!unknown.length) return;
    const current = await new Customer().getControlSystems(customer_id);
    const panels = new Set(current.flatMap(({ control_system }) => control_system.panels.map(({ id }) => id)));
    for (const row of unknown) row.panel_access = panels.has(row.panel_id);
  }

  /** Saves the login and the person. A second try continues where the first has failed, so nobody gets two logins. */
  async function saveAppUser(): Promise<void> {
    await keepNewSystems();
    if (user.id) await user.update();
    else await createUser();
    prepare();
    await savePerson();
  }
  const editor = useEditor(form, {
    ...ways,
    write: () => inTurn(`app user ${user.id}`, saveAppUser),
    name: () => person.email_address || 'The new app user',
    of: () => who,
    failed: NOT_SAVED,
    saved: () => SAVED,
    fieldOf: (name) => (isAddress(name) && ['person', 'email_address'].find((one) => form.control(one))) || name,
  });

  const isNew = computed(() => !userId && !user.id);
  return reactive({
    ...editor,
    reading,
    systems,
    user,
    person,
    chosen,
    customers,
    createWithExistingAddress,
    password,
    form,
    isNew,
    /** What a save does to the permissions if the systems could not be read. */
    withoutSystems: computed(() =>
      isNew.value
        ? 'An app user who is saved now has access to none of them.'
        : 'What the app user may do stays as it is.',
    ),
    canMergeUsers: UserService.canMergeUsers(),
    /** Only systems of this customer that have a panel. */
    rows: computed(() => rows().filter(({ system_name }) => system_name !== undefined)),
    grants: computed(() =>
      GRANT_KINDS.filter(
        ({ field, isAdmins }) =>
          (!isAdmins || user.role === 'admin') &&
          (field !== 'view_stored_user_codes' || UserService.dealerInfo?.store_user_codes),
      ),
    ),
    saveAppUser,

    systemClicked: setAccess,
    selectAllPanels: () => setAllAccess(true),
    deselectAllPanels: () => setAllAccess(false),
    grantClicked(row: PermissionEntry, field: keyof Grants, isOn: boolean): void {
      row[field] = isOn;
    },
    setFieldValue: (field: keyof Grants, isOn: boolean) => setGrant(rows(), field, isOn),
    removeUserRoleActions(): void {
      for (const row of rows()) if (row.panel_access) followLevel(row);
    },

    /** The names begin anew. What else was edited stays unsaved. */
    useExistingButtonClicked(): void {
      chosen.value = null;
      setPerson(nobody());
      form.submitted = false;
      for (const name of ['first_name', 'last_name']) form.control(name)?.pristine();
    },
    updatePasswordFields: () => Object.assign(password, { wanted: '', again: '' }),
    async refreshUISearchResults(text: string): Promise<Entry<PersonUserRow>[]> {
      if (text.trim().length < 3) return [];
      const found = await PersonUsersService.searchAll(text.trim());
      const here = new Set(found.filter((row) => sameId(row.customer_id, customer_id)).map((row) => row.person_id));
      return found
        .filter(({ user_hidden }) => !user_hidden)
        .map((row) => {
          const [name, disable] = [`${row.person_first_name} ${row.person_last_name}`, here.has(row.person_id)];
          const caption = disable ? `${name}, already an app user here` : name;
          return { value: row, label: row.person_email_address, caption, disable };
        });
    },
    choosePerson,
  });
}
