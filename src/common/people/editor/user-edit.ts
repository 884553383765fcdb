import { HttpFailure, hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import type { Grants, Person } from '@/common/api/people';
import type { PersonUserRow } from '@/common/api/report-rows';
import { Customer } from '@/common/customers/customer';
import { capitalize } from '@/common/filters/text';
import type { Form } from '@/common/forms/form';
import { lastRun } from '@/common/lib/last-run';
import { copy, same, sameId } from '@/common/lib/model';
import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved, keepUnsaved, typedBefore } from '@/common/ui/leaving';
import { told } from '@/common/ui/told';
import type { Entry } from '@/common/widgets/entries';
import { computed, nextTick, reactive, ref, shallowRef } from 'vue';
import type { PermissionEntry } from '../base-user';
import { CustomerUser } from '../customer-user';
import { PersonUsersService } from '../person-users-service';
import { PersonsService } from '../persons-service';
import { GRANT_KINDS, prepareRows, setAccess, setGrant, type Systems } from './permissions';

export type UserEdit = ReturnType<typeof useUserEdit>;

const NOT_SAVED = 'The app user could not be saved.';

const nobody = (): Partial<Person> => ({ id: undefined, email_address: '', first_name: '', last_name: '' });

/** An app user of the customer in context: a new one, or the one of that id. */
export function useUserEdit(form: Form, userId?: Id) {
  const customer_id = UserService.customer_id!;
  const dealer_id = UserService.dealer_id!;
  if (!UserService.customerInfo) UserService.setCustomerInfo(new Customer(customer_id));

  const user = new CustomerUser();
  const status = ref<'loading' | 'ready' | 'missing' | 'failed'>('loading');
  const systems = shallowRef<Systems>();
  const systemStatus = ref<'loading' | 'ready' | 'failed'>('loading');
  /** Who owns the login. Without an id nobody knows yet, and names and address can't be changed. */
  const person = reactive(nobody());
  let savedPerson = nobody();
  /** Of the person, for whom this is a further login. */
  const chosen = shallowRef<PersonUserRow | null>(null);
  const createWithExistingAddress = ref(false);
  const customers = shallowRef<readonly { id: number; name: string }[]>([]);
  const password = reactive({ random: true, wanted: '', again: '' });

  const begin = lastRun();
  const beginSystems = lastRun();

  const hasTicked = ref(false);
  const rightsName = `rights of ${userId ?? 'a new app user'}`;
  keepUnsaved(form, () => userId ?? 'a new app user');
  guardUnsaved({
    isUnsaved: () => hasTicked.value,
    keep: { name: () => rightsName, take: () => (hasTicked.value ? [copy(user.user_permissions)] : []) },
    discard() {
      hasTicked.value = false;
    },
  });
  const rows = (): PermissionEntry[] => user.user_permissions ?? [];

  /** To be done with every record that comes from the cloud: its rows don't say where they belong. */
  function prepare(): void {
    if (systems.value) user.user_permissions = prepareRows(rows(), systems.value);
  }

  async function askSystems(): Promise<void> {
    const isLate = beginSystems();
    systemStatus.value = 'loading';
    try {
      const found = await ODataService.getControlSystems(dealer_id, customer_id);
      if (isLate()) return;
      systems.value = found;
      systemStatus.value = 'ready';
    } catch (json) {
      if (isLate()) return;
      systemStatus.value = 'failed';
      alerts.push({ type: 'error', text: 'error getting systems', json });
    }
  }

  async function readUser(): Promise<void> {
    if (!userId) {
      await user.new(customer_id);
      return;
    }
    await user.get(userId);
    // Among the systems of another customer all that the user may do would count as taken away.
    const isCustomers = user.accessible_type === 'Customer' && sameId(user.accessible_id, customer_id);
    if (!isCustomers) throw new HttpFailure(404);
  }

  function setPerson(now: Partial<Person>): void {
    savedPerson = { ...nobody(), ...now };
    Object.assign(person, savedPerson);
  }

  async function readPerson(): Promise<void> {
    const { id, person_id, email, first_name, last_name, hidden } = user;
    // A login that was just made is not in the reports yet. One that was added has an address of its own.
    setPerson({ id: hidden ? undefined : person_id, email_address: email, first_name, last_name });
    const row = await told('error retrieving existing users', PersonUsersService.getByUserId(id!));
    if (!row) return;
    setPerson(PersonUsersService.convertToVLAPIPerson(row));
    const logins = await told('error retrieving linked users', PersonUsersService.getByPersonId(row.person_id));
    const others = logins.filter((one) => one.customer_id && one.customer_id !== user.accessible_id);
    const byId = new Map(others.map((one) => [one.customer_id!, { id: one.customer_id!, name: one.customer_name! }]));
    customers.value = [...byId.values()];
  }

  async function load(): Promise<void> {
    const isLate = begin();
    status.value = 'loading';
    const asking = askSystems();
    try {
      await readUser();
    } catch (json) {
      if (isLate()) return;
      status.value = hasStatus(json, 404) ? 'missing' : 'failed';
      alerts.push({ type: 'error', text: 'The app user could not be loaded.', json });
      return;
    }
    await Promise.all([asking, userId && readPerson().catch(() => {})]); // told
    if (isLate()) return;
    prepare();
    hasTicked.value = false;
    status.value = 'ready';
    await nextTick(); // the fields come back first, and another authority level takes rights away
    const [typed] = typedBefore<PermissionEntry[]>(rightsName);
    if (typed) changeRights(() => Object.assign(user, { user_permissions: typed }));
  }
  void load();

  function changeRights(change: () => void): void {
    hasTicked.value = true;
    change();
  }

  let isCovered = false;
  /** What was refused stands at its field, where no message may lie over it. Anything else is told. */
  async function refusable<T>(text: string, work: Promise<T>): Promise<T> {
    try {
      return await work;
    } catch (json) {
      const { errors = {} } = ((json instanceof HttpFailure && json.data) || {}) as Pick<CustomerUser, 'errors'>;
      const fields = Object.keys(errors).map((name) => (name === 'email' ? 'email_address' : name));
      for (const [i, words] of Object.values(errors).entries())
        form.set(fields[i], 'panelerrors', capitalize(words.join(', ')));
      const isShown = !isCovered && fields.length > 0 && fields.every((field) => form.control(field));
      if (isShown) form.check();
      else alerts.push({ type: 'error', text, json });
      throw json;
    }
  }

  /** A refused login may have been meant for somebody else before. */
  async function createUser(): Promise<void> {
    if (createWithExistingAddress.value) {
      user.person_id = person.id;
      await refusable('error adding login', PersonsService.addLogin(user));
      return;
    }
    const { email_address: email, first_name, last_name } = person;
    const secret = password.random ? null : password.wanted;
    Object.assign(user, { email, first_name, last_name, password: secret, person_id: undefined, hidden: false });
    await refusable(NOT_SAVED, user.create());
    setPerson({ ...person, id: user.person_id });
  }

  async function savePerson(): Promise<void> {
    const sent = copy(person);
    if (!sent.id || same(sent, savedPerson)) return;
    await refusable('Error saving person', PersonsService.update(sent));
    if (!user.hidden) user.email = sent.email_address;
    savedPerson = sent;
  }

  function pristine(): void {
    form.pristine();
    hasTicked.value = false;
  }

  /**
   * Says itself what went wrong. Trying again goes on where it ended: nobody gets two logins. For a dialog, which covers
   * the fields, it says all of it aloud.
   */
  async function saveAppUser(fromDialog = false): Promise<void> {
    isCovered = fromDialog;
    form.isReadonly = true; // what is typed meanwhile would not be sent
    try {
      if (user.id) await refusable(NOT_SAVED, user.update());
      else await createUser();
      prepare();
      await savePerson();
    } finally {
      form.isReadonly = false;
    }
    pristine();
    alerts.push({ type: 'success', text: 'The app user was saved.' });
  }

  return reactive({
    customer: computed(() => UserService.customerInfo),
    user,
    status,
    systemStatus,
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
    load,
    async loadSystems(): Promise<void> {
      await askSystems();
      prepare();
    },

    systemClicked: (row: PermissionEntry, isOn: boolean) => changeRights(() => setAccess(row, isOn)),
    selectAllPanels: () =>
      changeRights(() => {
        for (const row of rows()) if (row.system_name !== undefined) row.panel_access = true;
      }),
    deselectAllPanels: () =>
      changeRights(() => {
        for (const row of rows()) setAccess(row, false);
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
      return found
        .filter(({ user_hidden }) => !user_hidden)
        .map((row) => ({
          value: row,
          label: row.person_email_address,
          caption: `${row.person_first_name} ${row.person_last_name}`,
        }));
    },
    choosePerson(row: PersonUserRow | null): void {
      chosen.value = row;
      setPerson(row ? PersonUsersService.convertToVLAPIPerson(row) : nobody());
      Object.assign(user, { first_name: person.first_name, last_name: person.last_name });
    },

    pristine,
    saveAppUser,
  });
}
