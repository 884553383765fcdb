import type { Id } from '@/common/api/odata';
import { appProperties } from '@/common/config/app-properties';
import { isAlwaysOnline, modelsThat } from '@/common/config/panel-models';
import { isMissing } from '@/common/lib/model';
import { lastRead } from '@/common/lib/record-edits';
import { wait } from '@/common/lib/wait';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { openDialog } from '@/common/ui/popups';
import { controlSystemModel } from './control-system-model';
import { ControlSystemsService } from './control-systems-service';
import { noteConnected } from './current-system';

/** Numbers that are missing, but needed to reach the panel. */
export interface Missing {
  readonly serial: boolean;
  readonly sim: boolean;
}

const DIALOGS = {
  fieldkit: () => import('./bring-online.phone.vue'),
  tradewell: () => import('./bring-online.site.vue'),
};

const EDITORS = {
  fieldkit: 'dealer.customer.controlsystem.controlSystemEdit',
  tradewell: 'app.control_system_edit',
} as const;

function missingOf(system: controlSystemModel): Missing {
  const { serial_number, sim_identifier } = system.panel!;
  return {
    serial: system.requiresSerialNumber() && !/^[\dA-F]{8}$/.test(serial_number ?? ''),
    sim: system.requiresDeviceId() && !sim_identifier,
  };
}

async function saveOnline(system: controlSystemModel): Promise<void> {
  await system.save();
  if (!system.panel?.online) throw new Error('The system is still offline');
}

function edit({ id, customer_id }: controlSystemModel): void {
  void states.go(EDITORS[appProperties.type!], { customer_id, control_system_id: id! });
}

async function ask(system: controlSystemModel, missing: Missing): Promise<'saved' | 'edit' | undefined> {
  const dialog = await DIALOGS[appProperties.type!]();
  if (!UserService.auth_token) return undefined; // the session has ended meanwhile
  let saving: Promise<void> | undefined;
  const save = () => (saving = saveOnline(system).finally(() => (saving = undefined)));
  const answer = await openDialog<'saved' | 'edit'>(dialog.default, { system, missing, save });
  if (answer || !saving) return answer;
  await saving; // goes on if the user leaves
  return 'saved';
}

async function connect(system: controlSystemModel): Promise<void> {
  system.panel!.online = true;
  const missing = missingOf(system);
  if (!missing.serial && !missing.sim) return saveOnline(system);
  const answer = await ask(system, missing);
  if (answer === 'edit') void wait(0).then(() => edit(system)); // what has asked for it ends first
  if (answer !== 'saved') throw 'USER_CANCELLED';
}

/** Shows in the open record how the panel is reached now, but nothing else: that may be edited, or just being saved. */
function showConnection(open: controlSystemModel, { panel }: controlSystemModel): void {
  const { online, serial_number, sim_identifier } = panel!;
  const known = lastRead(open) as Pick<controlSystemModel, 'panels'>;
  Object.assign(known.panels[open.panel_index], { online, serial_number, sim_identifier });
  open.catchUp(known);
  noteConnected();
}

const current = () => ControlSystemsService.currentControlSystem;

/**
 * Whether programming is sent to a panel, or stored in the cloud's copy only. By default for the current system's
 * panel.
 */
export const OnlinePanelService = {
  /** These models connect by themselves, so they are never programmed before their first connection. */
  panelModelsDisallowedInUI: modelsThat(isAlwaysOnline) as readonly string[],

  isOnline: (system = current()): boolean => system.panel?.online === true,
  isOffline: (system = current()): boolean => system.panel?.online === false,

  /** Reads the system again. */
  async getUpdatedOnlineStatus(system: controlSystemModel): Promise<boolean> {
    await system.getExistingControlSystem();
    const online: boolean | undefined = system.panel?.online;
    if (isMissing(online)) throw new Error('Internal Error');
    return online;
  },

  /**
   * Makes the panel "online", so that programming is sent to it. Asks the user for missing numbers. "USER_CANCELLED"
   * means that no message is needed.
   */
  async bringOnline(panelId: Id): Promise<void> {
    const open = ControlSystemsService.systemOf(panelId);
    if (!open) throw new Error('Internal Error');
    // The open record may be edited or saved meanwhile, so this has one of its own, and saves nothing else.
    const system = new controlSystemModel({ control_system_id: open.control_system_id, customer_id: open.customer_id });
    if (!(await OnlinePanelService.getUpdatedOnlineStatus(system))) await connect(system);
    showConnection(ControlSystemsService.systemOf(panelId) ?? open, system);
  },
};
