import { DealerService } from '@/common/customers/dealer-service';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';
import type { SystemSim } from '@/common/sims/system-sim';
import { reactive } from 'vue';
import type { controlSystemModel, LoadedPanel } from '../control-system-model';
import { ControlSystemsService } from '../control-systems-service';
import { type AutoProgWatch, autoProgWatch } from './auto-prog-status';

interface CurrentSystem {
  /** The very record that is current, not a copy. */
  readonly controlSystem: controlSystemModel;
  readonly panel: LoadedPanel;
  /** As it was when the screen opened. */
  readonly pristineControlSystem: controlSystemModel;
  readonly dealerService: DealerService;
  /** Finds, activates and changes its SIM, whatever system is opened meanwhile. */
  readonly cellular: SystemSim;
}

/** What every screen of one control system works with, on both front ends. */
export interface SystemScreen extends CurrentSystem, AutoProgWatch {}

function currentSystem(): CurrentSystem {
  const controlSystem = ControlSystemsService.currentControlSystem;
  return {
    controlSystem,
    get panel() {
      return this.controlSystem.panel!;
    },
    pristineControlSystem: copy(controlSystem),
    cellular: ControlSystemsService.cellular,
    dealerService: new DealerService({ dealer_id: UserService.dealer_id ?? undefined }),
  };
}

/** The route has loaded the system before. */
export function useSystemScreen(): SystemScreen {
  const screen = reactive(currentSystem()) as SystemScreen;
  Object.assign(screen, autoProgWatch(screen));

  const { id } = screen.panel;
  if (id) screen.checkAutoProgStatus().catch((end) => log.debug('Auto programming is not complete', end));
  return screen;
}
