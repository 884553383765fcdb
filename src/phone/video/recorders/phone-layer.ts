import { layer } from '@/common/lib/layer';
import { same } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { mayLeave } from '@/common/ui/leaving';
import { openDialog, Popups } from '@/common/ui/popups';
import type { VideoChannel } from '@/common/video/devices/video-channel';
import { readSettings } from '@/common/video/devices/video-device-service';
import { deleteUser } from '@/common/video/recorders/login';
import { tellFailure, useNvr } from '@/common/video/recorders/nvr';
import { computed, watch } from 'vue';
import ChannelDialog from './channel-dialog.vue';
import LoginDialog from './login-dialog.vue';
import OnvifDialog from './onvif-dialog.vue';

/** A recorder or converter as the phone's page sees it. */
export function usePhoneNvr() {
  const { force_send_tz } = useParams<{ force_send_tz?: boolean }>();
  const states = useStates();
  const nvr = useNvr(() => states.closeTo('dealer.customer.controlsystem.programming.video'));
  const isRecorder = computed(() => nvr.videoDevice.device_type === 'nvr');
  const word = computed(() => (isRecorder.value ? 'NVR' : 'Converter'));

  const clock = () => [nvr.videoDevice.time_zone, nvr.videoDevice.daylight_saving];
  let loadedClock = clock();
  watch(
    () => nvr.videoDevice,
    () => (loadedClock = clock()),
    { flush: 'sync' },
  );

  async function saveDevice(redirect = false, deletingChannel = false): Promise<void> {
    const goOn = nvr.wayOn();
    if (!(await nvr.save(force_send_tz === true || !same(clock(), loadedClock)))) return;
    if (deletingChannel) await nvr.reload();
    else if (redirect) await goOn();
  }

  async function askDevice(): Promise<void> {
    const { videoDevice } = nvr;
    if (videoDevice.isGen2NVR) await readSettings(videoDevice);
    await videoDevice.refreshChannels();
  }
  /** What was edited makes place for what the recorder answers. */
  async function refresh(): Promise<void> {
    if (!(await mayLeave(nvr.isChanged))) return;
    const change = stateChange;
    try {
      await Popups.busy(askDevice(), 'Refreshing device...');
    } catch (failure) {
      tellFailure(failure, 'An error occurred while refreshing device.');
      return;
    }
    if (stateChange !== change) return;
    alerts.push({ type: 'success', text: 'refreshed device' });
    await nvr.reload();
  }

  async function deleteDevice(): Promise<void> {
    const question = `Are you sure you want to delete this ${word.value}?`;
    if (await Popups.confirm(`Deleting ${word.value}`, question, 'Delete', { danger: true }))
      await nvr.removeVideoDevice(word.value);
  }

  async function removeUser(): Promise<void> {
    const question = 'Are you sure you want to delete this user?';
    if (await Popups.confirm('Deleting User', question, 'Delete', { danger: true })) await deleteUser(nvr);
  }

  async function deleteChannel(channel: VideoChannel): Promise<void> {
    channel._destroy = true;
    await saveDevice(false, true);
  }

  async function openOnvifSetupModal(place?: VideoChannel): Promise<void> {
    if (await mayLeave(nvr.isChanged)) await openDialog(OnvifDialog, { page, place });
  }
  async function openEditChannelModal(channel: VideoChannel): Promise<void> {
    if (await openDialog(ChannelDialog, { page, channel })) await deleteChannel(channel);
  }

  const actions = computed(() => [
    ...(isRecorder.value && !nvr.videoDevice.isGen2NVR && UserService.canCreateVideoDevice()
      ? [{ label: 'Add ONVIF Camera', value: () => openOnvifSetupModal() }]
      : []),
    ...(isRecorder.value ? [{ label: 'Refresh', value: refresh }] : []),
    ...(UserService.canDeleteVideoDevice()
      ? [{ label: `Delete ${word.value}`, value: deleteDevice, danger: true }]
      : []),
  ]);
  async function showActionSheet(): Promise<void> {
    const run = await Popups.choose(nvr.videoDevice.name ?? '', actions.value);
    await run?.();
  }

  const page = layer(nvr, {
    get isRecorder() {
      return isRecorder.value;
    },
    get actions() {
      return actions.value;
    },
    saveDevice,
    refresh,
    removeUser,
    showActionSheet,
    /** The camera at this place, or a new one for it. Those of a converter are set on the site. */
    openNVRModal: (channel: VideoChannel) =>
      channel.placeholder ? openOnvifSetupModal(channel) : openEditChannelModal(channel),
    openEditUserModal: () => openDialog(LoginDialog, { page }),
  });
  return page;
}

export type PhoneNvr = ReturnType<typeof usePhoneNvr>;
