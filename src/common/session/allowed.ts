import { states } from '@/common/router/current';
import { UserService } from './user-service';

/** What the state's row says. */
export const isForUser = (state: string): boolean => states.rowOf(state)?.allow?.(UserService) ?? true;
