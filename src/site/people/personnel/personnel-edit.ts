import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { copy, sameId } from '@/common/lib/model';
import { isAddress } from '@/common/people/base-user';
import { dealerUser } from '@/common/people/dealer-user';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { ImagesService, type SizedImageURLs } from '@/common/api/images';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, ref, shallowRef } from 'vue';
import { goHome } from '../../login/home';
import { DEALER_ROLES } from '../dealer-roles';
import { useHeldRoles } from '../held-roles';
import { giveRole, takeRole } from '../role-holders';

/** A custom role by its id, a dealer role by its code: both may have the same name. */
type Choice = number | string | null;

/** One of the dealer's people: a new one, or the one in the address. */
export function usePersonnelEdit(form: Form) {
  const states = useStates();
  const { user_id } = useParams<{ user_id?: string }>();
  const dealer_id = UserService.dealer_id!;
  const heldRoles = useHeldRoles(dealer_id);
  const me = UserService.user!;
  const isOwn = sameId(user_id, me.id);

  const thisUser = new dealerUser();
  /** As the person was called before anything was typed. */
  const email = ref('');
  const picture = shallowRef<SizedImageURLs | null>(null);
  const roles = shallowRef<readonly CustomRole[]>([]);
  const displayRole = ref<Choice>(null);
  /** What the person was when the page was read. */
  let firstRole: Choice = null;
  const selectedRole = computed(() => roles.value.find(({ id }) => id === displayRole.value));

  /** Gives the role that the person has. */
  async function readPerson(): Promise<Choice> {
    if (!user_id) {
      await named('Unable to initialize user. Please reload the page to try again.', thisUser.new(dealer_id));
      return thisUser.role ?? null; // what the person will be, unless somebody chooses
    }
    await named('Unable to get data for this user.', thisUser.get(user_id));
    email.value = thisUser.email ?? '';
    picture.value = thisUser.SizedImageURLs ?? null;
    const held = (await heldRoles([thisUser], roles.value)).get(thisUser.id!);
    // Without the name of a custom role that is held, nothing is chosen, and the save changes no role.
    if (!held) return (!thisUser.user_auth_id && thisUser.role) || null;
    // One that a colleague has made meanwhile.
    if (!roles.value.some(({ id }) => id === held.id)) roles.value = [...roles.value, held];
    return held.id!;
  }

  const person = useReading('person', async () => {
    if (!isOwn && !UserService.canViewPersonnel()) return void states.closeTo('page.404');
    roles.value = copy(await named('Unable to get roles', CustomRolesService.getRoles(dealer_id)));
    firstRole = await readPerson();
    displayRole.value = firstRole;
    return thisUser;
  });

  /** The limits of a custom role come and go with its own call, which sets the dealer role in the safe order. */
  async function saveRole(id: number): Promise<void> {
    const chosen = selectedRole.value;
    if (chosen) return named('Unable to assign role to user', giveRole(chosen, id));
    const next = String(displayRole.value);
    const held = await CustomRolesService.getUserRole(dealer_id, id); // a colleague may have changed it
    if (held) return named('Unable to remove role from user', takeRole(held, id, next));
    if (thisUser.role === next) return;
    thisUser.role = next;
    await thisUser.update();
  }

  /** Who has changed the own address goes on under the new one. */
  function keepSession(): void {
    const { first_name, last_name, email: address } = thisUser;
    Object.assign(me, { first_name, last_name, email: address });
    UserService.login(address!, UserService.auth_token!);
  }

  /** Their own settings are open to everybody, from every page: the list of personnel is not. */
  const goOn = () => (history.state.back ? states.back() : goHome());

  async function write(): Promise<void> {
    const isStillIn = UserService.holdSession();
    const next = displayRole.value;
    const hasCustomRole = thisUser.id !== undefined && typeof firstRole !== 'string';
    const dealerRole = typeof next === 'string' ? next : firstRole; // not what a try that failed has set
    if (typeof dealerRole !== 'number' && !hasCustomRole) thisUser.role = dealerRole;
    await (thisUser.id ? thisUser.update() : thisUser.create(dealer_id));
    if (next !== firstRole) await saveRole(thisUser.id!);
    if (isOwn && isStillIn()) keepSession();
  }
  const editor = useEditor(form, {
    mayEdit: UserService.canEditPersonnel(),
    write,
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
      ...DEALER_ROLES,
      ...(roles.value.length ? [{ label: 'Custom Roles', value: 'custom', disable: true }] : []),
      ...roles.value.map(({ id, name }) => ({ label: name, value: id! })),
    ]),

    /** A picture belongs to somebody who is there. */
    addUserImage: () =>
      editor.save(() => states.closeTo('app.dealer.personnel_edit', { dealer_id, user_id: String(thisUser.id) })),
    async uploadImage(file: File): Promise<void> {
      const { user } = await named('The image could not be uploaded', thisUser.uploadImage(file));
      const { user_image_url } = user;
      picture.value = ImagesService.GetAllSizeURLs(user_image_url);
      if (isOwn) Object.assign(me, { user_image_url, SizedImageURLs: picture.value });
      alerts.push({ type: 'success', text: 'Image uploaded' });
    },
  });
}
