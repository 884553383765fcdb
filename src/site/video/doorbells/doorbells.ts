import { hasStatus, isUnanswered } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import type { VendorDevice } from '@/common/api/video';
import { log } from '@/common/lib/log';
import { useReading } from '@/common/ui/reading';
import { ThirdPartyVideoService } from '@/common/video/third-party-video-service';
import { WITHOUT_MESSAGE } from '@/common/video/vendors/vendor-video';
import { promiseTimeout } from '@vueuse/core';
import { onScopeDispose, reactive } from 'vue';

interface Look {
  readonly message: string;
  readonly isBusy?: boolean;
  /** An upgrade is running, or the doorbell restarts after it. */
  readonly isInProgress?: boolean;
  readonly isError?: boolean;
  readonly offers?: 'update' | 'refresh';
}

/** The states of a doorbell's firmware, and how they are shown. */
const LOOKS = {
  LISTED: { message: '' },
  CHECKING: { message: 'Checking for updates...', isBusy: true },
  UPDATING: { message: 'Updating...', isBusy: true, isInProgress: true, offers: 'update' },
  REBOOTING: { message: 'Device rebooting', isBusy: true, isInProgress: true, offers: 'update' },
  UP_TO_DATE: { message: 'Up-to-date' },
  OUT_OF_DATE: { message: 'Update available', offers: 'update' },
  ERROR_FAILED: { message: 'Update failed', isError: true, offers: 'update' },
  ERROR_OFFLINE: { message: 'Device offline', isError: true, offers: 'refresh' },
  ERROR_UNKNOWN: { message: 'Error', isError: true, offers: 'refresh' },
} satisfies Record<string, Look>;
type State = keyof typeof LOOKS;

const { hikvisionDoorbells } = ThirdPartyVideoService;
const { UPGRADING, DEVICE_REBOOT, UPGRADED, FAILED } = hikvisionDoorbells.firmwareStatusCodes;
const STATES: Readonly<Record<number, State>> = {
  [UPGRADING]: 'UPDATING',
  [DEVICE_REBOOT]: 'REBOOTING',
  [UPGRADED]: 'UP_TO_DATE',
  [FAILED]: 'ERROR_FAILED',
};

export interface Doorbell {
  readonly device: VendorDevice;
  state: State;
  /** The state before a check. Its button stays during the check. */
  before: State;
  /** The progress of an upgrade, in percent. */
  progress: number;
}

export function lookOf({ state, before, progress }: Doorbell): Look {
  if (state === 'CHECKING') return { ...LOOKS.CHECKING, offers: (LOOKS[before] as Look).offers };
  if (state === 'UPDATING') return { ...LOOKS.UPDATING, message: `${LOOKS.UPDATING.message}${Math.round(progress)}%` };
  return LOOKS[state];
}

function setState(doorbell: Doorbell, state: State): void {
  if (doorbell.state !== 'CHECKING') doorbell.before = doorbell.state;
  doorbell.state = state;
}

function isOffline(failure: unknown): boolean {
  const { data } = failure as { data?: { errors?: { sub_topic?: string }[] } };
  return hasStatus(failure, 500) && data?.errors?.[0]?.sub_topic === 'EZVIZ message: The device is offline.';
}

/**
 * Returns false as long as nobody knows whether an update is running. To show an error then would invite people to cut
 * the power of the doorbell.
 */
async function checkUpdateStatus(doorbell: Doorbell): Promise<boolean> {
  const { id, control_system_id } = doorbell.device;
  try {
    const { Status } = await hikvisionDoorbells.getFirmwareUpgradeStatus(id, control_system_id);
    doorbell.progress = Status.Progress;
    setState(doorbell, STATES[Status.Code] ?? 'ERROR_UNKNOWN');
  } catch (failure) {
    if (isUnanswered(failure)) {
      if (!lookOf(doorbell).isInProgress) setState(doorbell, 'CHECKING');
      return false;
    }
    if (!isOffline(failure)) setState(doorbell, 'ERROR_UNKNOWN');
    // A doorbell that restarts is offline for a while, even if nobody has seen the restart begin.
    else setState(doorbell, lookOf(doorbell).isInProgress && doorbell.progress > 0 ? 'REBOOTING' : 'ERROR_OFFLINE');
  }
  return true;
}

/** Reads the version. If the doorbell had an error before, that stays visible. */
async function checkForUpdates(doorbell: Doorbell): Promise<void> {
  const { device, state } = doorbell;
  const error = lookOf(doorbell).isError ? state : undefined;
  setState(doorbell, 'CHECKING');
  try {
    const { UpgradeAvailable, CurrentVersion } = await hikvisionDoorbells.getFirmwareInfo(
      device.id,
      device.control_system_id,
    );
    device.firmware_version = CurrentVersion;
    setState(doorbell, error ?? (UpgradeAvailable ? 'OUT_OF_DATE' : 'UP_TO_DATE'));
  } catch (failure) {
    log.debug('The firmware of a doorbell can not be read', failure);
    setState(doorbell, error ?? 'ERROR_UNKNOWN');
  }
}

/** The doorbells of a system with their firmware, which can be updated. */
export function useDoorbells(controlSystemId: Id) {
  const doorbells = useReading('doorbells', refreshDeviceList, WITHOUT_MESSAGE);
  onScopeDispose(() => {
    doorbells.value = undefined;
  });

  async function refreshDeviceList(): Promise<readonly Doorbell[]> {
    const devices = await ThirdPartyVideoService.getDevicesByManufacturer(
      'hikvision',
      controlSystemId,
      'HIKVISION-DOORBELL',
    );
    const listed = devices.map((device): Doorbell =>
      reactive({ device, state: 'LISTED', before: 'LISTED', progress: 0 }),
    );
    for (const doorbell of listed) void monitorUpdate(doorbell);
    return listed;
  }

  /** Follows an upgrade to its end, as long as the doorbell is listed. */
  async function monitorUpdate(doorbell: Doorbell): Promise<void> {
    while (!(await checkUpdateStatus(doorbell)) || lookOf(doorbell).isInProgress) {
      await promiseTimeout(1000);
      if (!doorbells.value?.includes(doorbell)) return;
    }
    await checkForUpdates(doorbell);
  }

  function refreshUpdateStatus(doorbell: Doorbell): Promise<void> {
    setState(doorbell, 'CHECKING');
    return monitorUpdate(doorbell);
  }

  async function startUpdate(doorbell: Doorbell): Promise<void> {
    doorbell.progress = 0;
    setState(doorbell, 'UPDATING');
    try {
      await hikvisionDoorbells.initiateFirmwareUpgrade(doorbell.device.id);
    } catch (failure) {
      log.error('The update of a doorbell did not start', failure);
      if (!isUnanswered(failure)) return setState(doorbell, 'ERROR_UNKNOWN');
    }
    void monitorUpdate(doorbell);
  }

  return { doorbells, refreshUpdateStatus, startUpdate };
}
