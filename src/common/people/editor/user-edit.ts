import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import type { Grants, Person } from '@/common/api/people';
import type { PersonUserRow } from '@/common/api/report-rows';
import { saveEdits } from '@/common/api/save-edits';
import { Customer } from '@/common/customers/customer';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { lastRead, noteRead } from '@/common/lib/whole-record';
import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import { DealerDefaultsService } from '@/common/templates/dealer-defaults-service';
import { named } from '@/common/ui/failures';
import { guardUnsaved, keepToo, typedBefore } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import type { Entry } from '@/common/widgets/entries';
import { computed, nextTick, reactive, ref, shallowRef, watch } from 'vue';
import { isAddress, type PermissionEntry } from '../base-user';
import { CustomerUser } from '../customer-user';
import { PersonUsersService } from '../person-users-service';
import { PersonsService } from '../persons-service';
import { GRANT_KINDS, hasPanel, prepareRows, setAccess, setGrant } from './permissions';

export type UserEdit = ReturnType<typeof useUserEdit>;
type Ways = Pick<Parameters<typeof useEditor>[1], 'mayEdit' | 'leave' | 'back'>;

export const NOT_SAVED = 'The app user could not be saved.';
export const SAVED = 'The app user was saved.';

/** What was ticked, and what the user was allowed before. */
interface Rights {
  readonly ticked: PermissionEntry[];
  readonly before: PermissionEntry[] | undefined;
}

const nobody = (): Partial<Person> => ({ id: undefined, email_address: '', first_name: '', last_name: '' });

/** An app user of the customer in context: the one of that id, or a new one. */
export function useUserEdit(form: Form, userId: Id | undefined, ways: Ways) {
  const customer_id = UserService.customer_id!;
  const dealer_id = UserService.dealer_id!;
  const who = userId ?? 'a new app user'; // what is typed belongs to them

  const user = new CustomerUser();
  /** Who owns the login. Without an id nobody knows yet, and names and address can't be changed. */
  const person = reactive(nobody());
  /** Of the person, for whom this is a further login. */
  const chosen = shallowRef<PersonUserRow | null>(null);
  const createWithExistingAddress = ref(false);
  const existingName = `existing person for ${who}`;
  keepToo(existingName, () => (createWithExistingAddress.value ? [chosen.value] : []));
  const password = reactive({ random: true, wanted: '', again: '' });

  const hasTicked = ref(false);
  function changeRights(change: () => void): void {
    hasTicked.value = true;
    change();
  }
  const forgetTicks = () => {
    hasTicked.value = false;
  };
  const rightsName = `rights of ${who}`;
  const takeRights = (): Rights => ({ ticked: copy(rows()), before: lastRead(user)?.user_permissions });
  function redo({ ticked, before }: Rights): void {
    user.user_permissions = ticked;
    noteRead(user, { ...lastRead(user), user_permissions: before });
    prepare();
  }
  guardUnsaved({
    isUnsaved: () => hasTicked.value,
    keep: { name: () => rightsName, take: () => (hasTicked.value ? [takeRights()] : []) },
    discard: forgetTicks,
    isSaving: () => form.isReadonly,
  });

  const systems = useReading('systems', () => ODataService.getControlSystems(dealer_id, customer_id), {
    failed: 'error getting systems',
  });
  const rows = (): PermissionEntry[] => user.user_permissions ?? [];
  /** To be done with every record that comes from the cloud: its rows don't say where they belong. */
  function prepare(): void {
    if (systems.value) user.user_permissions = prepareRows(rows(), systems.value);
  }
  watch(() => systems.value, prepare);

  function setPerson(now: Partial<Person>): void {
    Object.assign(person, nobody(), now);
    noteRead(person);
  }

  /** The other customers whose app the same person uses. */
  async function readPerson(): Promise<{ id: number; name: string }[]> {
    const { id, person_id, email, first_name, last_name, hidden } = user;
    // The reports know what was just made or changed only later. But a login that was added has an address of its own.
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
    // Among the systems of another customer all that the user may do would count as taken away.
    return user.accessible_type === 'Customer' && sameId(user.accessible_id, customer_id);
  }
  /** Whether somebody new may read the reports of each system that they get. */
  let isReader = false;
  /** As the dealer wants new users. Without that they start bare. */
  async function begin(): Promise<void> {
    const reading = DealerDefaultsService.getDealerDefaults(dealer_id, 'app_user_defaults', null).catch((failure) => {
      log.debug('The dealer has no defaults for new app users', failure);
    });
    await user.new(customer_id);
    const defaults = await reading;
    if (!defaults) return;
    user.email_clips = defaults.email_clips;
    isReader = defaults.reports_enabled;
  }
  function choosePerson(row: PersonUserRow | null): void {
    const isSame = row !== null && row.person_id === chosen.value?.person_id;
    chosen.value = row;
    if (isSame) return; // the names may have been corrected since
    setPerson(row ? PersonUsersService.convertToVLAPIPerson(row) : nobody());
    Object.assign(user, { first_name: person.first_name, last_name: person.last_name });
  }
  /** Before the fields come: those for somebody new are others. */
  function redoExisting(): void {
    const [before] = typedBefore<PersonUserRow | null>(existingName);
    if (before === undefined) return;
    createWithExistingAddress.value = true;
    choosePerson(before);
  }
  function openSystem(row: PermissionEntry): void {
    if (row.panel_access) return;
    setAccess(row, true);
    row.reports_enabled = isReader && hasPanel(row);
  }

  /** Null for somebody whom the customer doesn't have. */
  async function read(): Promise<CustomerUser | null> {
    if (!userId) {
      await begin();
      redoExisting();
    } else if (await isThere(userId)) await customers.read();
    else return null;
    prepare();
    return user;
  }
  const reading = useReading('app user', read, { failed: 'The app user could not be loaded.' });
  watch(
    () => reading.value,
    async () => {
      await nextTick(); // the fields come back first, and another authority level takes rights away
      const [typed] = typedBefore<Rights>(rightsName);
      if (typed) changeRights(() => redo(typed));
    },
  );

  /** A refused login may have been meant for somebody else before. */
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

  /** Only what was edited here: where the person is known from the reports, the rest may be old. */
  async function savePerson(): Promise<void> {
    if (!person.id) return;
    const { email, first_name, last_name, hidden } = user; // as the cloud holds them since the login was saved
    const saving = saveEdits(person, {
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

  /** Who may use a system that went to somebody else loses it now. One that only the reports don't know yet stays. */
  async function keepNewSystems(): Promise<void> {
    const unknown = rows().filter(({ system_name, panel_access }) => !system_name && panel_access === false);
    if (!unknown.length) return;
    const systems = await new Customer().getControlSystems(customer_id);
    const panels = new Set(systems.flatMap(({ control_system }) => control_system.panels.map(({ id }) => id)));
    for (const row of unknown) row.panel_access = panels.has(row.panel_id);
  }

  /** Trying again goes on where it ended: nobody gets two logins. */
  async function saveAppUser(): Promise<void> {
    await keepNewSystems();
    if (user.id) await user.update();
    else await createUser();
    prepare();
    await savePerson();
    forgetTicks();
  }
  const editor = useEditor(form, {
    ...ways,
    write: saveAppUser,
    name: () => person.email_address || 'The new app user',
    of: () => who,
    failed: NOT_SAVED,
    saved: () => SAVED,
    fieldOf: (name) => (isAddress(name) && ['person', 'email_address'].find((one) => form.control(one))) || name,
    discard: forgetTicks,
  });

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
    isNew: computed(() => !userId && !user.id),
    canMergeUsers: UserService.canMergeUsers(),
    /** Those of the customer's systems that have a panel. */
    rows: computed(() => rows().filter(({ system_name }) => system_name !== undefined)),
    grants: computed(() =>
      GRANT_KINDS.filter(
        ({ field, isAdmins }) =>
          (!isAdmins || user.role === 'admin') &&
          (field !== 'view_stored_user_codes' || UserService.dealerInfo?.store_user_codes),
      ),
    ),
    saveAppUser,

    systemClicked: (row: PermissionEntry, isOn: boolean) =>
      changeRights(() => (isOn ? openSystem(row) : setAccess(row, false))),
    selectAllPanels: () =>
      changeRights(() => {
        for (const row of rows()) if (row.system_name !== undefined) openSystem(row);
      }),
    deselectAllPanels: () =>
      changeRights(() => {
        for (const row of rows()) if (row.system_name !== undefined) setAccess(row, false);
      }),
    grantClicked: (row: PermissionEntry, field: keyof Grants, isOn: boolean) =>
      changeRights(() => {
        row[field] = isOn;
      }),
    setFieldValue: (field: keyof Grants, isOn: boolean) => changeRights(() => setGrant(rows(), field, isOn)),
    removeUserRoleActions: () =>
      changeRights(() => {
        for (const { field } of GRANT_KINDS.filter(({ isAdmins }) => isAdmins))
          for (const row of rows()) row[field] = false;
      }),

    useExistingButtonClicked(): void {
      chosen.value = null;
      setPerson(nobody());
      form.pristine();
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
