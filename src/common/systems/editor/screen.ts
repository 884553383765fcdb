import { hasStatus } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { DealerService } from '@/common/customers/dealer-service';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import type { SystemSim } from '@/common/sims/system-sim';
import { showFailure } from '@/common/ui/failures';
import { dropErrors } from '@/common/ui/popups';
import { whenBack } from '@/common/ui/when-back';
import { reactive } from 'vue';
import type { controlSystemModel, LoadedPanel } from '../control-system-model';
import { ControlSystemsService } from '../control-systems-service';
import { type AutoProgWatch, autoProgWatch } from './auto-prog-status';
import { tellTemplateEnd } from './template-end';

interface CurrentSystem {
  /** The current system's own record, not a copy. */
  readonly controlSystem: controlSystemModel;
  readonly panel: LoadedPanel;
  /** A copy of the system as it was when the screen opened. */
  readonly pristineControlSystem: controlSystemModel;
  readonly dealerService: DealerService;
  /** Functions for the SIM of this system, even if another one is opened meanwhile. */
  readonly cellular: SystemSim;
}

/** The data for all screens of a system, in both front ends. */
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

/** The route has already loaded the system. */
export function useSystemScreen(): SystemScreen {
  const screen = reactive(currentSystem()) as SystemScreen;
  Object.assign(screen, autoProgWatch(screen));
  tellTemplateEnd(screen);

  const { id } = screen.panel;
  if (id) InitialConnectionService.takeUp(id);
  if (id) screen.checkAutoProgStatus().catch((end) => log.debug('Auto programming is not complete', end));
  return screen;
}

/** The record is not read again when the user goes from one of these screens to another. */
const TOGETHER = { fieldkit: 'dealer.customer.controlsystem.', tradewell: 'app.control_system.' };

/**
 * For the main page of a system. Reads the system again when the user returns from its other screens, or to the window:
 * on a phone, the site may have changed it in a browser that lay over the app.
 */
export function useSystemPage(): SystemScreen {
  const screen = useSystemScreen();
  const { id, customer_id } = screen.controlSystem;
  const readAgain = () =>
    ControlSystemsService.getControlSystem(id!, customer_id!).catch((failure) => {
      if (!hasStatus(failure, 404)) return log.debug(failure);
      // A colleague has deleted it. This is also the reason for what failed on its other screens.
      dropErrors();
      showFailure(failure, 'The system could not be loaded');
    });
  const cameFromWithin = stateChange?.current.startsWith(TOGETHER[appProperties.type!]);
  if (cameFromWithin) void readAgain();
  whenBack(async () => {
    await readAgain();
    ControlSystemsService.changes++;
  });
  const { hardware_model, software_version } = screen.panel;
  // Reads the definition ahead, as most of the next screens need it.
  if (UserService.canProgramFullPanel())
    PanelDefinitionService.generate(hardware_model, software_version).catch(log.debug);
  return screen;
}
