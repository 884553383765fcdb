import type { PeripheralCounts } from '@/common/api/report-rows';
import { isSkyvane, isVideoOnly } from '@/common/config/panel-models';
import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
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
export interface SystemLink {
  readonly title: string;
  readonly icon: string;
  readonly isShown: boolean;
  readonly open: () => unknown;
  /** Which number is shown beside the title. */
  readonly count?: keyof PeripheralCounts;
}

async function goToFullProgramming(): Promise<void> {
  if (UserService.canEditProgramming()) await states.go('dealer.customer.controlsystem.full_programming');
  else if (UserService.canViewProgramming()) await states.go('dealer.customer.controlsystem.print_programming');
  else log.error('ControlSystemCtrl->goToFullProgramming() -  unauthorized attempt to access programming');
}

/** Whether the system has a panel to program. Some systems have only cameras, and some have no panel yet. */
export const hasPanel = ({ id, hardware_model }: LoadedPanel): boolean => Boolean(id) && !isVideoOnly(hardware_model);

export function linksOf({ id, panels: [panel], services_manager: services }: controlSystemModel): SystemLink[] {
  const canProgram = hasPanel(panel);
  const hasOwnItems = canProgram && !isSkyvane(panel.hardware_model);
  const panel_id = String(id); // a system and its panel have the same id
  const me = UserService;
  const hasVideo =
    (services.premium_video_enabled && me.canViewVideoDevice()) ||
    services.standard_hikvision_nvr_enabled ||
    services.open_eye_enabled ||
    services.hikvision_doorbell_enabled ||
    services.eagle_eye_enabled ||
    services.dw_spectrum_enabled;

  const links: SystemLink[] = [
    {
      title: 'Devices',
      icon: mdiDialpad,
      isShown: hasOwnItems && me.canProgramFullPanel(),
      open: () => states.go('dealer.customer.controlsystem.programming.devices', { panel_id }),
      count: 'DevicesCount',
    },
    {
      title: 'Zones',
      icon: mdiDoorClosed,
      isShown: canProgram && me.canProgramFullPanel(),
      open: () => states.go('dealer.customer.controlsystem.programming.sensors', { panel_id }),
      count: 'ZonesCount',
    },
    {
      title: 'Outputs',
      icon: mdiPowerPlugOutline,
      isShown: hasOwnItems && me.canProgramFullPanel(),
      open: () => states.go('dealer.customer.controlsystem.programming.outputs', { panel_id }),
      count: 'OutputsCount',
    },
    {
      title: 'User Codes',
      icon: mdiKeyVariant,
      isShown: canProgram && me.canViewUserCodes(),
      open: () => states.go('dealer.customer.controlsystem.programming.usercodes', { panel_id }),
      count: 'UserCodesCount',
    },
    {
      title: 'Full Programming',
      icon: mdiTuneVariant,
      isShown: canProgram && me.canProgramFullPanel(),
      open: goToFullProgramming,
    },
    {
      title: 'Fast Programming',
      icon: mdiLightningBoltOutline,
      isShown: canProgram && me.canFastProgramPanel(),
      open: () => states.go('dealer.customer.controlsystem.programming_com'),
    },
    {
      title: 'Remote Update',
      icon: mdiUpdate,
      isShown: canProgram && me.canViewRemoteUpdate(),
      open: () => states.go('dealer.customer.controlsystem.remote-update'),
    },
    {
      title: 'z-wave',
      icon: mdiZWave,
      isShown: canProgram && services.zwave_node_edit_enabled && me.canViewProgramming(),
      open: () => states.go('dealer.customer.controlsystem.z-wave'),
      count: 'ZWaveDevicesCount',
    },
    {
      title: 'Video',
      icon: mdiVideoOutline,
      isShown: Boolean(hasVideo),
      open: () => states.go('dealer.customer.controlsystem.programming.video', { panel_id }),
      count: 'VideoDevicesCount',
    },
    {
      title: 'Profiles',
      icon: mdiAccountKeyOutline,
      isShown: canProgram && me.canViewProfiles(),
      open: () => states.go('dealer.customer.controlsystem.programming.profiles-list', { panel_id }),
      count: 'ProfilesCount',
    },
    {
      title: 'System Analytics',
      icon: mdiChartLine,
      isShown: canProgram && me.panelConnected === true && me.canViewSystemAnalytics(),
      open: () => states.go('dealer.customer.controlsystem.tech-tools.systemAnalytics', { panel_id }),
    },
    {
      title: 'Tech Notes',
      icon: mdiNoteTextOutline,
      isShown: !isVideoOnly(panel.hardware_model) && me.canViewSystemNotesImages(),
      open: () => states.go('dealer.customer.controlsystem.techNotes'),
      count: 'NotesCount',
    },
    {
      title: 'Tech Tools',
      icon: mdiTools,
      isShown: canProgram && me.canUtilizeTechTools(),
      open: () => states.go('dealer.customer.controlsystem.tech-tools', { panel_id }),
    },
  ];
  return links.filter(({ isShown }) => isShown);
}
