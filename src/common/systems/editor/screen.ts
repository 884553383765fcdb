import { DealerService } from '@/common/customers/dealer-service';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { reactive } from 'vue';
import type { controlSystemModel, LoadedPanel } from '../control-system-model';
import { ControlSystemsService } from '../control-systems-service';
import { type AutoProgWatch, autoProgWatch } from './auto-prog-status';

interface CurrentSystem {
  /** The very record that is current, not a copy. */
  controlSystem: controlSystemModel;
  readonly panel: LoadedPanel;
  /** As it was when the screen opened. */
  readonly pristineControlSystem: controlSystemModel;
  readonly dealerService: DealerService;
  /** Takes the system that is current now. */
  setControlSystem(): void;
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
    dealerService: new DealerService({ dealer_id: UserService.dealer_id ?? undefined }),
    setControlSystem() {
      this.controlSystem = ControlSystemsService.currentControlSystem;
    },
  };
}

/** The route has loaded the system before. */
export function useSystemScreen(): SystemScreen {
  const screen = reactive(currentSystem()) as SystemScreen;
  Object.assign(screen, autoProgWatch(screen));

  const { id } = screen.panel;
  PanelProgrammingService.panel_id = id;
  if (id) screen.checkAutoProgStatus().catch((end) => log.debug('Auto programming is not complete', end));
  return screen;
}
