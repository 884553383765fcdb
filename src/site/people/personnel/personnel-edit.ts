import type { Form } from '@/common/forms/form';
import { whileClosed } from '@/common/forms/while-closed';
import { copy, sameId } from '@/common/lib/model';
import { dealerUser } from '@/common/people/dealer-user';
import { stateChange } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { ImagesService, type SizedImageURLs } from '@/common/systems/images';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { told } from '@/common/ui/told';
import { worked } from '@/common/ui/worked';
import { computed, reactive, ref, shallowRef } from 'vue';
import { DEALER_ROLES } from '../dealer-roles';
import { heldRoles } from '../held-roles';
import { giveRole, takeRole } from '../role-holders';

/** A custom role by its id, a dealer role by its code: both may have the same name. */
type Choice = number | string | null;

/** One of the dealer's people: a new one, or the one in the address. */
export function usePersonnelEdit(form: Form) {
  const states = useStates();
  const { user_id } = useParams<{ user_id?: string }>();
  const dealer_id = UserService.dealer_id!;
  const isOwn = sameId(user_id, UserService.user?.id);
  const mayEdit = UserService.canEditPersonnel();
  form.isReadonly = !mayEdit;

  const thisUser = new dealerUser();
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  /** As the person was called before anything was typed. */
  const email = ref('');
  const picture = shallowRef<SizedImageURLs | null>(null);
  const roles = shallowRef<readonly CustomRole[]>([]);
  const held = shallowRef<CustomRole>();
  const displayRole = ref<Choice>(null);
  const selectedRole = computed(() => roles.value.find(({ id }) => id === displayRole.value));
  keepUnsaved(form);

  async function readPerson(): Promise<void> {
    if (!user_id) {
      await told('Unable to initialize user. Please reload the page to try again.', thisUser.new());
      displayRole.value = thisUser.role ?? null; // what the person will be, unless somebody chooses
      return;
    }
    await told('Unable to get data for this user.', thisUser.get(user_id));
    email.value = thisUser.email ?? '';
    picture.value = thisUser.SizedImageURLs ?? null;
    held.value = (await heldRoles([thisUser], roles.value)).get(thisUser.id!);
    // Without the name of a custom role that is held, nothing is chosen, and the save changes no role.
    displayRole.value = held.value?.id ?? (thisUser.user_auth_id ? null : thisUser.role) ?? null;
    // One that a colleague has made meanwhile.
    if (held.value && !selectedRole.value) roles.value = [...roles.value, held.value];
  }

  async function load(): Promise<void> {
    if (!isOwn && !UserService.canViewPersonnel()) {
      await states.go('page.404');
      return;
    }
    status.value = 'loading';
    try {
      roles.value = copy(await told('Unable to get roles', CustomRolesService.getRoles(dealer_id)));
      await readPerson();
      status.value = 'ready';
    } catch {
      status.value = 'failed'; // told
    }
  }
  void load();

  /** The limits of a custom role come and go with its own call, which sets the dealer role in the safe order. */
  async function saveRole(id: number): Promise<boolean> {
    const [before, chosen, next] = [held.value, selectedRole.value, displayRole.value];
    if (chosen && !sameId(chosen.id, before?.id)) {
      if (!(await worked('Unable to assign role to user', giveRole(chosen, id)))) return false;
    } else if (before && !chosen) {
      if (!(await worked('Unable to remove role from user', takeRole(before, id, String(next))))) return false;
    }
    held.value = chosen;
    return true;
  }

  /** Who has changed the own address goes on under the new one. */
  function keepSession(): void {
    const { first_name, last_name, email: address } = thisUser;
    Object.assign(UserService.user!, { first_name, last_name, email: address });
    UserService.login(address!, UserService.auth_token!);
  }

  async function write(): Promise<boolean> {
    const isPlain = !held.value && !selectedRole.value && displayRole.value;
    if (isPlain) thisUser.role = String(displayRole.value);
    const writing = thisUser.id ? thisUser.update() : thisUser.create();
    if (!(await worked('Error saving personnel', writing)) || !(await saveRole(thisUser.id!))) return false;
    if (isOwn) keepSession();
    form.pristine();
    return true;
  }

  const save = () => whileClosed(form, write);
  const toList = () => states.closeTo('app.dealer.personnel', { dealer_id });

  return reactive({
    thisUser,
    status,
    email,
    picture,
    isNew: !user_id,
    isOwn,
    mayEdit,
    displayRole,
    selectedRole,
    authorityLevels: computed(() => [
      ...DEALER_ROLES,
      ...(roles.value.length ? [{ label: 'Custom Roles', value: 'custom', disable: true }] : []),
      ...roles.value.map(({ id, name }) => ({ label: name, value: id! })),
    ]),
    load,

    async saveUser(): Promise<void> {
      const change = stateChange;
      if (!(await save())) return;
      alerts.push({ type: 'success', text: `Saved personnel: ${thisUser.email}` });
      if (stateChange === change) await toList();
    },
    /** A picture belongs to somebody who is there. */
    async addUserImage(): Promise<void> {
      const change = stateChange;
      if (!(await save()) || stateChange !== change) return;
      await states.closeTo('app.dealer.personnel_edit', { dealer_id, user_id: String(thisUser.id) });
    },
    async uploadImage(file: File): Promise<void> {
      try {
        const { user_image_url } = (await thisUser.uploadImage(file)).user;
        picture.value = ImagesService.GetAllSizeURLs(user_image_url);
        if (isOwn) Object.assign(UserService.user!, { user_image_url, SizedImageURLs: picture.value });
      } catch (json) {
        alerts.push({ type: 'error', json });
        return;
      }
      alerts.push({ type: 'success', text: 'Image uploaded' });
    },
    cancelPersonnelEdit(): void {
      form.pristine();
      void toList();
    },
  });
}
