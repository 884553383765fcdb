/*
 * Runs the app user editor, its password dialog and the permission rows against a test cloud that
 * stands in for the network. Before each test, the cloud and the services are reset and an
 * administrator is signed in at dealer 741. A test then opens an editor in a mounted component,
 * acts on it as a screen would, saves, and in most cases reads the result back from the cloud, not
 * from the editor. Setting `broken` makes matching calls fail, and turning on the lag keeps the
 * reports behind what was saved.
 */
import { testCloud } from '../../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { type Permission, UsersV2API } from '@/common/api/people';
import { CustomerControlSystemsV2API } from '@/common/api/systems';
import { Customer } from '@/common/customers/customer';
import { DealerService } from '@/common/customers/dealer-service';
import { type Form, useForm } from '@/common/forms/form';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { DealerDefaultsService } from '@/common/templates/dealer-defaults-service';
import { alerts } from '@/common/ui/alerts';
import { collectDrafts, hasUnsavedChanges, restoreDrafts } from '@/common/ui/leaving';
import { enableAutoUnmount, mount } from '@vue/test-utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { defineComponent } from 'vue';
import { CustomerUser } from '../customer-user';
import { PersonsService } from '../persons-service';
import { useChangePassword } from './change-password';
import { noGrants, prepareRows, setGrant } from './permissions';
import { type UserEdit, useUserEdit } from './user-edit';

const LODGE_DESK = 41204;
const [PINE_LAKE, ONEIL] = [2001, 2002];

const { fetch, turn, as } = testCloud();
/** Calls that fail until the test mends them. */
let broken: RegExp | undefined;
// The pattern is matched against method and address together, so /PATCH/ breaks calls by their
// method and /GetPersonUsers/ by their address. `broken` is read at each call, so a test can mend
// the connection halfway.
transport.send = async (request) =>
  broken?.test(`${request.method} ${request.url}`) ? new Response('{}', { status: 500 }) : fetch(request);

enableAutoUnmount(afterEach);
afterEach(() => vi.restoreAllMocks());
// Both resets come before the sign-in, so the session is built on fresh services and with a token
// of the fresh cloud.
beforeEach(async () => {
  broken = undefined;
  resetServices();
  await turn('reset');
  const { user } = await as('admin@example.com');
  UserService.login(user.email, user.authentication_token);
  UserService.user = user;
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
  // Emptied in place, because the code under test pushes to this same array.
  alerts.length = 0;
});

/**
 * Unmounts the screen that inScreen mounted last, for tests in which one editor must be gone
 * before the next one opens.
 */
let closeLast = () => {};
/**
 * Calls a composable within the setup of a component, because it registers clean-up that needs a
 * scope, such as onScopeDispose. Mounting runs the setup synchronously, so `made` is set when
 * mount returns.
 */
function inScreen<T>(make: (form: Form) => T): T {
  let made: T;
  const Screen = defineComponent(() => {
    made = make(useForm());
    return () => null;
  });
  const screen = mount(Screen);
  closeLast = () => screen.unmount();
  return made!;
}

async function open(customerId: number, userId?: number): Promise<UserEdit> {
  // The editor is not told the customer. It takes it from the session, so this must be set before
  // the editor is made.
  UserService.setCustomerInfo(new Customer({ id: customerId }));
  const editor = inScreen((form) => useUserEdit(form, userId, { leave: () => {} }));
  const { reading, systems } = editor;
  // Null counts as an answer: it is what `reading` holds for a user who can not be edited here.
  // Only undefined without a failure means that the read is still running.
  const isThere = ({ value, hasFailed }: typeof reading | typeof systems) => value !== undefined || hasFailed;
  await expect.poll(() => isThere(reading) && isThere(systems)).toBe(true);
  return editor;
}

/**
 * Asks the cloud itself, so that a right which only looks saved in the editor does not pass.
 */
const rightsOf = async (id = LODGE_DESK): Promise<Permission[]> =>
  (await UsersV2API.show({ user_id: id })).user.user_permissions!;
const type = (password: ReturnType<typeof useChangePassword>, own: string) =>
  Object.assign(password.typed, { own, wanted: 'a new secret', again: 'a new secret' });

// Without the systems the editor can not tell which rights belong to which system. Saving a
// password, and then a name, must still send no change of access.
test.each([['with its systems'], ['without them']])('a new password, %s, leaves every right alone', async (how) => {
  if (how === 'without them') broken = /GetControlSystems/;
  const before = await rightsOf();
  const editor = await open(PINE_LAKE, LODGE_DESK);
  const change = inScreen((form) => useChangePassword(form, editor, () => true));
  type(change, 'wrong');
  expect(await change.save()).toBe(false);
  // The wrong own password must stop save() before the record is sent, so the new password does
  // not work yet.
  await expect(as('lodge@home.example.com', 'a new secret')).rejects.toThrow('can not sign in');
  type(change, 'demo-pass-1');
  expect(await change.save()).toBe(true);
  const { user } = await as('lodge@home.example.com', 'a new secret');
  expect(user.id).toBe(LODGE_DESK);

  // save() removes the password from the record in its `finally`. The save of the name that
  // follows therefore has none to send.
  expect(editor.user.password).toBeUndefined();
  editor.person.first_name = 'Front';
  await editor.saveAppUser();
  expect(await rightsOf()).toEqual(before);
});

test('who closes the dialog while their own password is checked has changed nothing', async () => {
  const editor = await open(PINE_LAKE, LODGE_DESK);
  let change!: ReturnType<typeof useChangePassword>;
  let isOpen = true;
  const dialog = mount(
    defineComponent(() => {
      change = useChangePassword(useForm(), editor, () => isOpen);
      return () => null;
    }),
  );
  type(change, 'demo-pass-1');
  // save() runs only to its first await before the next two lines close the dialog. Whatever the
  // sign-in answers, isOpen() is false by then, so the password never gets into the record.
  const saving = change.save();
  isOpen = false;
  dialog.unmount();
  expect(await saving).toBe(false);
  // Disposing of the scope blanks the three fields, so no typed password outlives the dialog.
  expect(change.typed).toEqual({ own: '', wanted: '', again: '' });
  await editor.saveAppUser();
  await expect(as('lodge@home.example.com', 'a new secret')).rejects.toThrow('can not sign in');
});

test('each of several saves changes what was ticked since, and nothing else', async () => {
  const before = await rightsOf();
  const editor = await open(PINE_LAKE, LODGE_DESK);
  const [first, second] = editor.rows.map(({ panel_id }) => panel_id);
  // Looks the row up again at each use, so that the second step does not act on a row from before
  // the first save.
  const row = (id: number) => editor.rows.find(({ panel_id }) => panel_id === id)!;
  editor.grantClicked(row(first), 'arming_enabled', !row(first).arming_enabled);
  await editor.saveAppUser();
  editor.systemClicked(row(second), false);
  await editor.saveAppUser();
  // Built from the rights before both saves. The first save may change one flag of one entry, and
  // the second may remove one entry. Any other difference, even in the id of an entry, fails the
  // comparison.
  const expected = before
    .filter(({ panel_id }) => panel_id !== second)
    .map((old) => (old.panel_id === first ? { ...old, arming_enabled: !old.arming_enabled } : old));
  expect(await rightsOf()).toEqual(expected);
});

const setLevel = (editor: UserEdit, role: 'admin' | null): void => {
  editor.user.role = role;
  editor.removeUserRoleActions();
};
// Each play ends where it began. All systems and rights are ticked and saved beforehand, so a tick
// that gets lost on the way there and back would count as a change.
test.each<[string, (editor: UserEdit) => unknown]>([
  ['nothing', () => {}],
  ['another authority level', (editor) => [setLevel(editor, null), setLevel(editor, 'admin')]],
  ['no access to any system', (editor) => [editor.deselectAllPanels(), editor.selectAllPanels()]],
  [
    'both, in turn',
    (editor) => {
      // The two choices are nested: the systems go and come back while the level is lower, and the
      // level is put back last.
      setLevel(editor, null);
      editor.deselectAllPanels();
      editor.selectAllPanels();
      setLevel(editor, 'admin');
    },
  ],
])('an app user for whom %s was chosen and put back is not sent', async (_, play) => {
  const editor = await open(PINE_LAKE, LODGE_DESK);
  editor.selectAllPanels();
  for (const { field } of editor.grants) editor.setFieldValue(field, true);
  await editor.saveAppUser();

  // The spy starts after the first save, so a call it sees can only come from the choices that
  // cancel each other out.
  const update = vi.spyOn(UsersV2API, 'update');
  play(editor);
  expect(hasUnsavedChanges()).toBe(false);
  await editor.saveAppUser();
  expect(update).not.toHaveBeenCalled();
});

test('who loses the level of an administrator keeps only what others may have', async () => {
  const editor = await open(PINE_LAKE, LODGE_DESK);
  const [row] = editor.rows;
  for (const { field } of editor.grants) editor.grantClicked(row, field, true);
  await editor.saveAppUser();
  setLevel(editor, null);
  // Taking the access away and giving it back must not revive what the lower level removed. Arming
  // and schedules are marked `isAdmins` in GRANT_KINDS and end as false, while reports are not and
  // stay true.
  editor.systemClicked(editor.rows[0], false);
  editor.systemClicked(editor.rows[0], true);
  await editor.saveAppUser();
  const { arming_enabled, multi_panel_schedules_enabled, reports_enabled } = editor.rows[0];
  expect([arming_enabled, multi_panel_schedules_enabled, reports_enabled]).toEqual([false, false, true]);
});

test('a new app user starts as the dealer wants', async () => {
  // Without defaults of the dealer the clips are off, which shows that the true further down comes
  // from the defaults.
  expect((await open(PINE_LAKE)).user.email_clips).toBe(false);
  const wanted = { dealer_id: 741, email_clips: true, reports_enabled: true };
  await DealerDefaultsService.createDealerDefaults(741, 'app_user_defaults', wanted);
  const editor = await open(PINE_LAKE);
  expect(editor.user.email_clips).toBe(true);
  editor.selectAllPanels();
  // Comparing the two lists checks both directions: each system with a panel has reports enabled,
  // and a video-only system does not, although the default asks for it.
  const readable = editor.rows.filter(({ reports_enabled }) => reports_enabled);
  expect(readable).toEqual(editor.rows.filter(({ hardware_model }) => hardware_model !== 'Video Only'));
});

test('trying again after half a save gives a person no second login', async () => {
  const editor = await open(ONEIL);
  const appUsers = async () => (await new Customer({ customer_id: ONEIL }).getUsers()).length;
  const before = await appUsers();
  editor.createWithExistingAddress = true;
  const [{ value: lodge }] = await editor.refreshUISearchResults('lodge@');
  editor.choosePerson(lodge);
  editor.person.last_name = 'Office';
  // Breaks the changes but not the reads, so the first try ends with the person unsaved and has to
  // be repeated.
  broken = /PATCH/;
  expect(await editor.save()).toBe(false);
  expect(alerts.at(-1)).toMatchObject({ type: 'error', text: 'Error saving person' });
  broken = undefined;
  await editor.saveAppUser();
  expect(await appUsers()).toBe(before + 1);
  // The name belongs to the person, so a rename made at ONEIL also shows at the login for
  // PINE_LAKE.
  expect((await UsersV2API.show({ user_id: LODGE_DESK })).user.last_name).toBe('Office');
});

test('who is an app user here already can not be chosen again', async () => {
  const offered = async (customer: number) => {
    const entries = await (await open(customer)).refreshUISearchResults('una@');
    return entries.map(({ disable }) => disable);
  };
  expect([await offered(PINE_LAKE), await offered(2005)]).toEqual([[true], [false]]);
});

test('a person becomes an app user of one customer once, also before the reports know', async () => {
  // For an hour the reports do not show the new login, so the search offers the person a second
  // time and the refusal must come from elsewhere.
  await turn('lag', { seconds: 3600 });
  const add = async () => {
    const editor = await open(ONEIL);
    editor.createWithExistingAddress = true;
    const [{ value: lodge }] = await editor.refreshUISearchResults('lodge@');
    editor.choosePerson(lodge);
    return editor.saveAppUser();
  };
  const appUsers = async () => (await new Customer({ customer_id: ONEIL }).getUsers()).length;
  const before = await appUsers();
  await add();
  // CustomerUser reads the customer's own list before it creates anything, finds the person_id
  // there and throws. Nothing is sent, so the count rises by one, not two.
  await expect(add()).rejects.toMatchObject({ data: { errors: { person: [expect.stringContaining('already')] } } });
  expect(await appUsers()).toBe(before + 1);
});

test.each([
  ['somebody who is gone', PINE_LAKE, 1],
  ['an app user of another customer', ONEIL, LODGE_DESK],
  ['one of the dealer’s own people', ONEIL, 41003],
])('%s can not be edited here', async (_, customer, id) => {
  // Null rather than undefined: the read was answered, but with nobody who may be edited under
  // this customer.
  expect((await open(customer, id)).reading.value).toBeNull();
});

test('a failed load is told, and can be tried again', async () => {
  broken = /v2\/users/;
  const editor = await open(PINE_LAKE, LODGE_DESK);
  // One alert, so the failure is told once. The retry below must clear the failure and also fill
  // the rows.
  expect([editor.reading.hasFailed, alerts.length]).toEqual([true, 1]);
  broken = undefined;
  await editor.reading.read();
  expect([editor.reading.hasFailed, editor.rows.length]).toEqual([false, 12]);
});

test('an app user whom the reports do not know yet has name and address, and can be renamed', async () => {
  // With this report failing, name and address have to come from another answer. The login calls
  // the address `email`, the person `email_address`.
  broken = /GetPersonUsers/;
  const editor = await open(PINE_LAKE, LODGE_DESK);
  expect(editor.person).toMatchObject({ email_address: 'lodge@home.example.com', first_name: 'Lodge' });
  editor.person.first_name = 'Front';
  await editor.saveAppUser();
  expect((await UsersV2API.show({ user_id: LODGE_DESK })).user.first_name).toBe('Front');
});

test.each([
  ['the own login', LODGE_DESK, LODGE_DESK],
  ['a login that was added', 41202, 41201],
])('the reports lag behind: who is renamed by %s keeps the new address', async (_, edited, own) => {
  // The lag starts before the address is changed, so the reports still hold the old one. Saving a
  // new first name must not write that old address back, whichever of the person's logins is
  // edited.
  await turn('lag', { seconds: 3600 });
  const { user } = await UsersV2API.show({ user_id: own });
  await PersonsService.update({ id: user.person_id, email_address: 'new@home.example.com' });
  const editor = await open(PINE_LAKE, edited);
  editor.person.first_name = 'Front';
  await editor.saveAppUser();
  const now = (await UsersV2API.show({ user_id: own })).user;
  expect([now.email, now.first_name]).toEqual(['new@home.example.com', 'Front']);
});

test('a system that the reports do not know yet stays open to its app user', async () => {
  await turn('lag', { seconds: 3600 });
  const panel = { hardware_model: 'ZN40', comm_type: 'persistent', serial_number: '00a0beef' } as const;
  const panels_attributes = [{ ...panel, account_prefix: '1', account_number: '77' }];
  const { control_system } = await CustomerControlSystemsV2API.create(
    { control_system: { name: 'Annex', panels_attributes } },
    { customer_id: PINE_LAKE },
  );
  // Gives access through the record itself, because the reports behind the editor do not list the
  // new system. The cloud has no entry for it yet, so update() sends the whole entry without an
  // id.
  const user = new CustomerUser();
  await user.get(LODGE_DESK);
  user.user_permissions!.push({ ...noGrants(), arming_enabled: true, panel_id: control_system.id! });
  await user.update();
  const before = await rightsOf();

  const editor = await open(PINE_LAKE, LODGE_DESK);
  editor.deselectAllPanels();
  await editor.saveAppUser();
  // The entry added last is the one for Annex. Deselecting everything takes away only the systems
  // that the editor could show.
  expect(await rightsOf()).toEqual(before.slice(-1));
});

test('ticks that waited while a session ended leave alone what a colleague changed', async () => {
  const first = await open(PINE_LAKE, LODGE_DESK);
  const { panel_id, arming_enabled, reports_enabled } = first.rows[0];
  first.grantClicked(first.rows[0], 'arming_enabled', !arming_enabled);
  // The tick is kept as a draft and not saved. A colleague then changes another right of the same
  // system.
  const typed = collectDrafts();
  closeLast();
  const theirs = await open(PINE_LAKE, LODGE_DESK);
  theirs.grantClicked(theirs.rows[0], 'reports_enabled', !reports_enabled);
  await theirs.saveAppUser();

  closeLast();
  // Restored before the editor opens, so that the new screen finds the draft waiting.
  restoreDrafts(typed);
  const mine = await open(PINE_LAKE, LODGE_DESK);
  // open() only waits for the reads, and the restored tick may appear a little later. Saving
  // before that would send nothing.
  await expect.poll(() => mine.rows[0].arming_enabled).toBe(!arming_enabled);
  await mine.saveAppUser();
  const now = (await rightsOf()).find((row) => row.panel_id === panel_id);
  // Both changes survive, because for a system the user already had, only the rights that were
  // changed here are sent.
  expect(now).toMatchObject({ arming_enabled: !arming_enabled, reports_enabled: !reports_enabled });
});

test.each<[string, number, number | undefined, (editor: UserEdit) => unknown]>([
  [
    'another authority level, and access to one system less',
    PINE_LAKE,
    LODGE_DESK,
    (editor) => [setLevel(editor, null), editor.systemClicked(editor.rows[0], false)],
  ],
  [
    'a further login of a person who also gets another name',
    ONEIL,
    undefined,
    async (editor) => {
      editor.createWithExistingAddress = true;
      const [{ value: lodge }] = await editor.refreshUISearchResults('lodge@');
      editor.choosePerson(lodge);
      editor.person.last_name = 'Office';
      editor.selectAllPanels();
    },
  ],
  ['a password to be typed', ONEIL, undefined, ({ password }) => (password.random = false)],
])('comes back with the next sign-in: %s', async (_, customer, id, act) => {
  // Compares as JSON what a user would see. A property that is undefined counts the same as one
  // that is missing.
  const shown = ({ user, person, rows, chosen, createWithExistingAddress: isExisting, password }: UserEdit) =>
    JSON.stringify([user.role, user.first_name, person, rows, chosen, isExisting, password]);
  const before = await open(customer, id);
  await act(before);
  before.password.wanted = 'secret-1';
  const typed = collectDrafts();
  // A typed password must not be kept with the drafts. The drafts are spread first, as JSON shows
  // no entries of an iterable such as a Map.
  expect(JSON.stringify([...typed])).not.toContain('secret-1');
  // Cleared before the comparison, since the reopened editor can not have the password either.
  before.password.wanted = '';
  const expected = shown(before);
  closeLast();

  restoreDrafts(typed);
  const after = await open(customer, id);
  expect(shown(after)).toBe(expected);
  expect(after.form.dirty).toBe(true);
});

test('"All" under System Access leaves out a system that went to somebody else', async () => {
  const editor = await open(PINE_LAKE, LODGE_DESK);
  // Imitates a stored row whose panel has left the customer: as in prepareRows, it has no name and
  // no access.
  editor.user.user_permissions!.push({
    ...editor.rows[0],
    panel_id: 5013,
    system_name: undefined,
    panel_access: false,
  });
  editor.selectAllPanels();
  expect(editor.user.user_permissions!.filter(({ panel_access }) => !panel_access)).toMatchObject([{ panel_id: 5013 }]);
});

test('"All" gives a right where system and panel allow it, and takes it from the others', () => {
  // Each number serves as id, name and software version. They lie on both sides of the limits for
  // remote panic: above 193 and below 600, or above 692.
  const panels = {
    193: 'ZQ580',
    194: 'ZQ580',
    599: 'ZN40',
    600: 'ZQ380',
    692: 'ZQ180',
    693: 'ZN40',
    700: 'Video Only',
  };
  const systems = Object.entries(panels).map(([version, hardware_model]) => ({
    id: Number(version),
    name: version,
    panels: [{ id: Number(version), hardware_model, software_version: Number(version) }],
  }));
  const gone = { panel_id: 9, remote_panic_police_enabled: false };
  const rows = prepareRows([gone as never], [...systems, { id: 1, name: 'No panel', panels: [] }] as never);
  // Seven systems with a panel and the stored row of panel 9. The system without panels gets no
  // row.
  expect(rows).toHaveLength(8);
  for (const row of rows) {
    row.panel_access = row.panel_id !== 9;
    // Panel 600 starts with a right that its version does not support, to show that switching on
    // for all also takes it away there.
    row.remote_panic_police_enabled = row.panel_id === 600;
  }
  setGrant(rows, 'remote_panic_police_enabled', true);
  setGrant(rows, 'multi_panel_profiles_enabled', true);
  const having = (field: 'remote_panic_police_enabled' | 'multi_panel_profiles_enabled') =>
    rows.filter((row) => row[field]).map(({ panel_id }) => panel_id);
  // 193, 600 and 692 fail by version. 700 would pass by version but is video-only, and 9 has no
  // access, so setGrant skips both.
  expect(having('remote_panic_police_enabled')).toEqual([194, 599, 693]);
  expect(having('multi_panel_profiles_enabled')).toEqual([193, 194, 600, 692]);
});
