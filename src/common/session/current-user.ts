import { ImagesService } from '@/common/api/images';
import { AboutMeV2API } from '@/common/api/sign-in';
import { log } from '@/common/lib/log';
import { same, sameId } from '@/common/lib/model';
import { CustomRolesService } from './custom-roles-service';
import { type DealerInContext, type SignedInUser, UserService } from './user-service';

const ask = async () => (await AboutMeV2API.get({ auth_token: UserService.auth_token })).user;

/**
 * Adds the custom role to the record of the signed-in user. These come by two calls, and the office may change both in
 * between: then an administrator who has just lost the custom role would seem to have no limits. So if the answers don't
 * belong together, both are read until they come twice alike. `last` is what was read before.
 */
export async function addRole(user: SignedInUser, last?: unknown): Promise<SignedInUser> {
  const { id, accessible_id, role, user_auth_id } = user;
  if (!UserService.isDealerAccessible(user) || !CustomRolesService.mayHaveCustomRole(user)) return user;
  const customRole = await CustomRolesService.getUserRole(accessible_id, id);
  const found = [role, user_auth_id, customRole?.id];
  if (!sameId(customRole?.id ?? 0, user_auth_id ?? 0) && !same(found, last))
    return addRole({ ...user, ...(await ask()) }, found);
  return customRole ? { ...user, customRole } : user;
}

/** Reads the signed-in user with the custom role. */
export const readUser = async (): Promise<SignedInUser> => addRole(await ask());

/** What rights depend on, besides the hours of a custom role: these begin and end without changing any screen. */
function groundsOf({ accessible_type, role, customRole }: SignedInUser, dealer?: DealerInContext) {
  const features = Object.entries(dealer ?? {}).filter(([, value]) => value === true);
  return [accessible_type, role, customRole?.id, customRole?.limit_entity, customRole?.user_auth_permissions, features];
}

/**
 * Reads the user, the custom role and the features of the current dealer again. True if the user may do other things now
 * than before.
 */
export async function updateRights(): Promise<boolean> {
  const { user, dealerInfo } = UserService;
  if (!user) return false;
  const before = groundsOf(user, dealerInfo);
  const isStillIn = UserService.holdSession();
  const [me] = await Promise.all([readUser(), dealerInfo?.id && dealerInfo.refresh().catch(log.debug)]);
  if (!isStillIn()) return false;
  const isSamePicture = me.user_image_url === user.user_image_url;
  const SizedImageURLs = isSamePicture ? user.SizedImageURLs : ImagesService.GetAllSizeURLs(me.user_image_url);
  const next = { ...me, SizedImageURLs };
  if (!same(user, next)) UserService.setUser(next);
  return !same(before, groundsOf(me, dealerInfo));
}
