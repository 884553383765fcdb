import { UserService } from '@/common/session/user-service';

/** It opens a connection to the panel: programming shows it to whom the system's own form or page does. */
export const maySeeRemoteKey = (): boolean => UserService.canEditSystems() || UserService.isSupervisorAccessible();
