import { UserService } from '@/common/session/user-service';

/**
 * Whether the user may see the key that opens a connection to the panel. The pages of the system show it to the same
 * people.
 */
export const maySeeRemoteKey = (): boolean => UserService.canEditSystems() || UserService.isSupervisorAccessible();
