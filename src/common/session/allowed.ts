import { states } from '@/common/router/current';
import { UserService } from './user-service';

/** Whether the user may open a state, by the `allow` in its row. */
export const isForUser = (state: string): boolean => states.rowOf(state)?.allow?.(UserService) ?? true;
