import { hasStatus } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { DealerService } from '@/common/customers/dealer-service';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import type { SystemSim } from '@/common/sims/system-sim';
import { tell } from '@/common/ui/failures';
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

/** From one of these screens to another the record of their system stays as it was read. */
const TOGETHER = { fieldkit: 'dealer.customer.controlsystem.', tradewell: 'app.control_system.' };

/** The page of a system, to which its other screens lead back. What was done there or meanwhile shows here. */
export function useSystemPage(): SystemScreen {
  const screen = useSystemScreen();
  const { id, customer_id } = screen.controlSystem;
  const cameFromWithin = stateChange?.current.startsWith(TOGETHER[appProperties.type!]);
  if (cameFromWithin)
    ControlSystemsService.getControlSystem(id!, customer_id!).catch((failure) => {
      if (hasStatus(failure, 404)) tell(failure, 'The system could not be loaded'); // a colleague has deleted it
      else log.debug(failure);
    });
  const { hardware_model, software_version } = screen.panel;
  // Most screens that this one leads to begin with it.
  if (UserService.canProgramFullPanel())
    PanelDefinitionService.generate(hardware_model, software_version).catch(log.debug);
  return screen;
}
