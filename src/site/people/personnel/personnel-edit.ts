import { inTurn } from '@/common/api/save-edits';
import { authority_levels } from '@/common/filters/people';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { untilWorkEnds } from '@/common/lib/hold-page';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { isAddress } from '@/common/people/base-user';
import { dealerUser } from '@/common/people/dealer-user';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { ImagesService, type SizedImageURLs } from '@/common/api/images';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { endSearch } from '@/common/widgets/table/table-state';
import { computed, reactive, ref, shallowRef } from 'vue';
import { goHome } from '../../login/home';
import { dealerRoles } from '../dealer-roles';
import { useRolesOfPeople } from '../roles-of-people';
import { giveRole, takeRole } from '../role-holders';

/** The id of a custom role or the code of a dealer role, as both kinds may have the same names. */
type Choice = number | string | null;

const NOT_ASSIGNED = 'Unable to assign role to user';

/** One of the dealer's people: a new one, or the one in the address. */
export function usePersonnelEdit(form: Form) {
  const states = useStates();
  const { user_id } = useParams<{ user_id?: string }>();
  const dealer_id = UserService.dealer_id!;
  const rolesOfPeople = useRolesOfPeople(dealer_id);
  const isOwn = sameId(user_id, UserService.user?.id);

  const thisUser = new dealerUser();
  /** The stored e-mail address, by which the page names the person while another one is typed. */
  const email = ref('');
  const picture = shallowRef<SizedImageURLs | null>(null);
  const roles = shallowRef<readonly CustomRole[]>([]);
  const displayRole = ref<Choice>(null);
  /** The role that the person had when the page was read. */
  let firstRole: Choice = null;
  const selectedRole = computed(() => roles.value.find(({ id }) => id === displayRole.value));

  /** Reads the person, and returns their role. */
  async function readPerson(): Promise<Choice> {
    if (!user_id) {
      await named('Unable to initialize user. Please reload the page to try again.', thisUser.new(dealer_id));
      return thisUser.role ?? null; // the default, if the user chooses no other
    }
    await named('Unable to get data for this user.', thisUser.get(user_id));
    email.value = thisUser.email ?? '';
    picture.value = thisUser.SizedImageURLs ?? null;
    const customRole = (await rolesOfPeople([thisUser], roles.value)).get(thisUser.id!);
    // If the person's custom role could not be read, nothing is selected, and saving doesn't change the role.
    if (!customRole) return (!thisUser.user_auth_id && thisUser.role) || null;
    // A colleague may have created the role meanwhile.
    if (!roles.value.some(({ id }) => id === customRole.id)) roles.value = [...roles.value, customRole];
    return customRole.id!;
  }

  const person = useReading('person', async () => {
    roles.value = copy(await named('Unable to get roles', CustomRolesService.getRoles(dealer_id)));
    firstRole = await readPerson();
    displayRole.value = firstRole;
    return thisUser;
  });
  /** The role for a new colleague may have been made or renamed just before. */
  async function updateRoles(): Promise<void> {
    const now = copy(await CustomRolesService.getRoles(dealer_id));
    const others = roles.value.filter(({ id }) => !now.some((role) => role.id === id));
    roles.value = [...now, ...others];
  }
  untilWorkEnds()?.then(updateRoles).catch(log.debug);

  /**
   * A new person exists before they can get a custom role, and until then has no limits. So a failure is always told in
   * full, also if the cloud refuses the role: a message at its field would hide that somebody was created.
   */
  async function giveFirstRole(role: CustomRole, id: number): Promise<void> {
    try {
      await giveRole(role, id);
    } catch (failure) {
      const now = `${thisUser.email} exists by now, as ${authority_levels(thisUser.role)} without the limits of this role`;
      const reason = readAlert({ type: 'error', json: failure })?.text ?? '';
      throw refusal(`${NOT_ASSIGNED}. ${now}. Save again, or delete this person. ${reason}`);
    }
  }

  /** Custom roles are given and taken by calls of their own, which also set the dealer role, in a safe order. */
  async function saveRole(id: number): Promise<void> {
    const chosen = selectedRole.value;
    if (chosen) return user_id ? named(NOT_ASSIGNED, giveRole(chosen, id)) : giveFirstRole(chosen, id);
    const next = String(displayRole.value);
    const customRole = await CustomRolesService.getUserRole(dealer_id, id); // a colleague may have changed it
    if (customRole) return named('Unable to remove role from user', takeRole(customRole, id, next));
    if (thisUser.role === next) return;
    thisUser.role = next;
    await thisUser.update();
  }

  /** Updates the session after users have changed their own record, as it contains their e-mail address. */
  function keepSession(): void {
    const { first_name, last_name, email: address } = thisUser;
    Object.assign(UserService.user!, { first_name, last_name, email: address });
    UserService.login(address!, UserService.auth_token!);
  }

  /**
   * After saving their own settings users return to where they came from. Not all of them may see the personnel list.
   */
  const goOn = () => (history.state.back ? states.back() : goHome());

  async function write(): Promise<void> {
    const isStillIn = UserService.holdSession();
    const next = displayRole.value;
    const hasCustomRole = thisUser.id !== undefined && typeof firstRole !== 'string';
    // not `thisUser.role`, which a failed try may have set
    const dealerRole = typeof next === 'string' ? next : firstRole;
    if (typeof dealerRole !== 'number' && !hasCustomRole) thisUser.role = dealerRole;
    await (thisUser.id ? thisUser.update() : thisUser.create(dealer_id));
    if (!user_id) endSearch(`personnel of ${dealer_id}`);
    if (next !== firstRole) await saveRole(thisUser.id!);
    if (isOwn && isStillIn()) keepSession();
  }
  const editor = useEditor(form, {
    mayEdit: UserService.canEditPersonnel(),
    write: () => inTurn(`personnel ${thisUser.id}`, write),
    name: () => thisUser.email || 'The new person',
    failed: 'Error saving personnel',
    saved: () => `Saved personnel: ${thisUser.email}`,
    fieldOf: (name) => (isAddress(name) ? 'email' : name),
    leave: () => (isOwn ? goOn() : states.closeTo('app.dealer.personnel', { dealer_id })),
  });

  return reactive({
    ...editor,
    person,
    thisUser,
    email,
    picture,
    isNew: !user_id,
    isOwn,
    displayRole,
    selectedRole,
    authorityLevels: computed(() => [
      ...dealerRoles(),
      ...(roles.value.length ? [{ label: 'Custom Roles', value: 'custom', disable: true }] : []),
      ...roles.value.map(({ id, name }) => ({ label: name, value: id! })),
    ]),

    /** Saves first, because only an existing person can have a picture. */
    addUserImage: () =>
      editor.save(() => states.closeTo('app.dealer.personnel_edit', { dealer_id, user_id: String(thisUser.id) })),
    async uploadImage(file: File): Promise<void> {
      const isStillIn = UserService.holdSession();
      const { user } = await named('The image could not be uploaded', thisUser.uploadImage(file));
      const { user_image_url } = user;
      picture.value = ImagesService.GetAllSizeURLs(user_image_url);
      if (isOwn && isStillIn()) Object.assign(UserService.user!, { user_image_url, SizedImageURLs: picture.value });
      alerts.push({ type: 'success', text: 'Image uploaded' });
    },
  });
}
