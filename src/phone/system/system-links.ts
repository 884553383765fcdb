/*
 * Builds the list of links on a system's page. The panel's model and the system's services decide
 * what makes sense, the user's rights decide what is permitted, and the access rule of the target
 * state has the last word. The result is computed from the values at the time of the call, so a
 * change of rights or of the system needs another call. Titles are compared literally by the tests
 * of this list.
 */
import type { PeripheralCounts } from '@/common/api/report-rows';
import { isSkyvane, isVideoOnly } from '@/common/config/panel-models';
import { states } from '@/common/router/current';
import type { StateName } from '@/common/router/states';
import type { AllStates } from '@/common/router/use-states';
import { isForUser } from '@/common/session/allowed';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel, LoadedPanel } from '@/common/systems/control-system-model';
import {
  mdiAccountKeyOutline,
  mdiChartLine,
  mdiDialpad,
  mdiDoorClosed,
  mdiKeyVariant,
  mdiLightningBoltOutline,
  mdiNoteTextOutline,
  mdiPowerPlugOutline,
  mdiTools,
  mdiTuneVariant,
  mdiUpdate,
  mdiVideoOutline,
  mdiZWave,
} from '@quasar/extras/mdi-v7';

/** A link from a system's page to one of its areas. */
interface Area {
  readonly title: string;
  readonly icon: string;
  /** Who may not open this state doesn't see the link. */
  readonly to: StateName<AllStates>;
  /** What else decides about the link: the system, and rights that depend on its panel. */
  readonly isShown: boolean;
  /** Which number is shown beside the title. */
  readonly count?: keyof PeripheralCounts;
}
/**
 * An area that passed the filters, together with the way to get there.
 */
export interface SystemLink extends Area {
  readonly open: () => unknown;
}

/** Whether the system has a panel to program. Some systems have only cameras, and some have no panel yet. */
export const hasPanel = ({ id, hardware_model }: LoadedPanel): boolean => Boolean(id) && !isVideoOnly(hardware_model);

/**
 * Looks at the first panel alone. That entry has to exist even for a system without a panel, where
 * it has no id and hasPanel returns false.
 */
export function linksOf({ id, panels: [panel], services_manager: services }: controlSystemModel): SystemLink[] {
  // False closes all areas except Video and Tech Notes, which don't need a panel that can be
  // programmed.
  const canProgram = hasPanel(panel);
  // Skyvane models lose Devices and Outputs but keep Zones, which depends on canProgram.
  const hasOwnItems = canProgram && !isSkyvane(panel.hardware_model);
  // Route parameters are strings, so the id is converted once for all links.
  const panel_id = String(id); // a system and its panel have the same id
  const me = UserService;
  const hasVideo =
    (services.premium_video_enabled && me.canViewVideoDevice()) ||
    services.standard_hikvision_nvr_enabled ||
    services.open_eye_enabled ||
    services.hikvision_doorbell_enabled ||
    services.eagle_eye_enabled ||
    services.dw_spectrum_enabled;

  // The order here is the order on the page, as the filter below keeps it. Full Programming leads
  // to the printable state for users who may see the programming but not edit it. Premium video
  // needs the user's right as well, while the other video services show the Video link by
  // themselves. System Analytics requires panelConnected to be exactly true, so the link stays
  // hidden while that is unknown.
  const areas: Area[] = [
    {
      title: 'Devices',
      icon: mdiDialpad,
      to: 'dealer.customer.controlsystem.programming.devices',
      isShown: hasOwnItems && me.canProgramFullPanel(),
      count: 'DevicesCount',
    },
    {
      title: 'Zones',
      icon: mdiDoorClosed,
      to: 'dealer.customer.controlsystem.programming.sensors',
      isShown: canProgram && me.canProgramFullPanel(),
      count: 'ZonesCount',
    },
    {
      title: 'Outputs',
      icon: mdiPowerPlugOutline,
      to: 'dealer.customer.controlsystem.programming.outputs',
      isShown: hasOwnItems && me.canProgramFullPanel(),
      count: 'OutputsCount',
    },
    {
      title: 'User Codes',
      icon: mdiKeyVariant,
      to: 'dealer.customer.controlsystem.programming.usercodes',
      isShown: canProgram && me.canViewUserCodes(),
      count: 'UserCodesCount',
    },
    {
      title: 'Full Programming',
      icon: mdiTuneVariant,
      to: me.canEditProgramming()
        ? 'dealer.customer.controlsystem.full_programming'
        : 'dealer.customer.controlsystem.print_programming',
      isShown: canProgram && me.canProgramFullPanel(),
    },
    {
      title: 'Fast Programming',
      icon: mdiLightningBoltOutline,
      to: 'dealer.customer.controlsystem.programming_com',
      isShown: canProgram && me.canFastProgramPanel(),
    },
    {
      title: 'Remote Update',
      icon: mdiUpdate,
      to: 'dealer.customer.controlsystem.remote-update',
      isShown: canProgram && me.canViewRemoteUpdate(),
    },
    {
      title: 'z-wave',
      icon: mdiZWave,
      to: 'dealer.customer.controlsystem.z-wave',
      isShown: canProgram && services.zwave_node_edit_enabled,
      count: 'ZWaveDevicesCount',
    },
    {
      title: 'Video',
      icon: mdiVideoOutline,
      to: 'dealer.customer.controlsystem.programming.video',
      isShown: Boolean(hasVideo),
      count: 'VideoDevicesCount',
    },
    {
      title: 'Profiles',
      icon: mdiAccountKeyOutline,
      to: 'dealer.customer.controlsystem.programming.profiles-list',
      isShown: canProgram && me.canViewProfiles(),
      count: 'ProfilesCount',
    },
    {
      title: 'System Analytics',
      icon: mdiChartLine,
      to: 'dealer.customer.controlsystem.tech-tools.systemAnalytics',
      isShown: canProgram && me.panelConnected === true,
    },
    {
      title: 'Tech Notes',
      icon: mdiNoteTextOutline,
      to: 'dealer.customer.controlsystem.techNotes',
      isShown: !isVideoOnly(panel.hardware_model),
      count: 'NotesCount',
    },
    {
      title: 'Tech Tools',
      icon: mdiTools,
      to: 'dealer.customer.controlsystem.tech-tools',
      isShown: canProgram,
    },
  ];
  // Both conditions are needed. Tech Tools, for example, has isShown true for any panel that can
  // be programmed, and it is isForUser that drops it for a user without the right to tech tools.
  // Navigation happens when open is called, with the panel_id of the system the list was built
  // for.
  return areas
    .filter(({ to, isShown }) => isShown && isForUser(to))
    .map((area) => ({ ...area, open: () => states.go(area.to, { panel_id }) }));
}
