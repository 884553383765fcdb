import type { Id } from '@/common/api/odata';
import { computed, type ComputedRef } from 'vue';
import type { controlSystemModel } from './control-system-model';
import { systemOf } from './current-system';

/**
 * The system of a screen, as it was last read. After signing out it keeps the last value for the screen that is still
 * shown.
 */
export const useSystem = (panelId: Id): ComputedRef<controlSystemModel> =>
  computed((known) => systemOf(panelId) ?? known!);
