import { DealerService } from '@/common/customers/dealer-service';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { computed, reactive, shallowRef } from 'vue';
import { ControlSystemsService } from '../control-systems-service';
import { useAutoProgStatus } from './auto-prog-status';

export type ControlSystemEditor = ReturnType<typeof useControlSystemEditor>;

/**
 * What the screens of one control system work with, on both front ends. It edits the very record that is current, which
 * the route has loaded. Each subject is a module of its own, put together here.
 */
export function useControlSystemEditor() {
  const controlSystem = shallowRef(ControlSystemsService.currentControlSystem);
  const panel = computed(() => controlSystem.value.panel!);
  const dealerService = new DealerService({ dealer_id: UserService.dealerInfo!.id });
  const autoProgramming = useAutoProgStatus(() => dealerService.getAutoProgStatus(panel.value.id!));

  PanelProgrammingService.panel_id = panel.value.id;
  if (!controlSystem.value.isNew)
    autoProgramming.checkAutoProgStatus().catch((end) => log.debug('Auto programming is not complete', end));

  return reactive({
    controlSystem,
    panel,
    /** As it was loaded. */
    pristineControlSystem: copy(controlSystem.value),
    dealerService,
    ...autoProgramming,
  });
}
