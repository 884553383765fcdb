import type { Id } from '@/common/api/odata';
import { showFailure } from '@/common/ui/failures';
import { computed, type ComputedRef } from 'vue';
import type { controlSystemModel } from './control-system-model';
import { systemOf } from './current-system';

/**
 * The system of a screen, as it was last read. After signing out it keeps the last value for the screen that is still
 * shown.
 */
export const useSystem = (panelId: Id): ComputedRef<controlSystemModel> =>
  computed((known) => systemOf(panelId) ?? known!);

/**
 * For orders that a panel may refuse minutes later. If the user has left the screen by then, the message must say which
 * system it is about.
 */
export const showFailureOf = (panelId: Id, failure: unknown): void =>
  showFailure(failure, undefined, { title: systemOf(panelId)?.name ?? undefined, stays: true });
