/*
 * Builds the page of a recorder or converter by extending the shared nvr object with dialogs,
 * confirmations and an action sheet. Actions that would replace what is on the screen go through
 * nvr.mayLeave first, and changes made at the device or in the cloud are followed by a reload. The
 * dialogs receive the finished page, so they work with the same state and methods as the page
 * itself.
 */
import { extendScreen } from '@/common/lib/extend-screen';
import { lastRun } from '@/common/lib/last-run';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { Popups } from '@/common/ui/popups';
import type { VideoChannel } from '@/common/video/devices/video-channel';
import { readSettings } from '@/common/video/devices/video-device-service';
import { deleteUser } from '@/common/video/recorders/login';
import { reached, useNvr } from '@/common/video/recorders/nvr';
import { computed } from 'vue';
import { chooseRemoval } from '../home/removing';
import ChannelDialog from './channel-dialog.vue';
import LoginDialog from './login-dialog.vue';
import OnvifDialog from './onvif-dialog.vue';

/** The phone's page of a recorder or converter. */
export function usePhoneNvr() {
  const { force_send_tz } = useParams<{ force_send_tz?: boolean }>();
  const states = useStates();
  const begin = lastRun();
  // The second function uses nvr itself, so it can run only after useNvr has returned.
  const nvr = useNvr(
    () => states.closeTo('dealer.customer.controlsystem.programming.video'),
    () => force_send_tz === true || nvr.videoDevice.isClockChanged(),
  );
  const isRecorder = computed(() => nvr.videoDevice.device_type === 'nvr');
  const word = computed(() => (isRecorder.value ? 'NVR' : 'Converter'));

  // For a second-generation recorder the settings are read before the channels are refreshed, one
  // after the other; other devices skip the first step.
  async function askDevice(): Promise<void> {
    const { videoDevice } = nvr;
    if (videoDevice.isGen2NVR) await readSettings(videoDevice);
    await videoDevice.refreshChannels();
  }
  /** Replaces the settings on the screen with those of the recorder. Asks first if there are unsaved changes. */
  async function refresh(): Promise<void> {
    if (!(await nvr.mayLeave())) return;
    // Closing the busy message calls begin again, which makes this run late. The notice and the
    // reload are then skipped, so a refresh nobody waited for does not replace the screen.
    const isLate = begin();
    await reached(
      'An error occurred while refreshing device.',
      Popups.busy(askDevice(), 'Refreshing device...', begin),
    );
    if (isLate()) return;
    alerts.push({ type: 'success', text: 'refreshed device' });
    await nvr.reload();
  }

  async function deleteDevice(): Promise<void> {
    if (nvr.videoDevice.isGen2NVR) {
      // The choice is one of the two functions, not yet called. It gets the word for its messages,
      // and without a choice nothing is deleted.
      const way = await chooseRemoval(nvr.videoDevice, nvr.removeVideoDevice, nvr.forceDeleteVideoDevice);
      return way?.(word.value);
    }
    const question = `Are you sure you want to delete this ${word.value}?`;
    if (await Popups.confirm(`Deleting ${word.value}`, question, 'Delete', { danger: true }))
      await nvr.removeVideoDevice(word.value);
  }

  async function removeUser(): Promise<void> {
    const question = 'Are you sure you want to delete this user?';
    if (await Popups.confirm('Deleting User', question, 'Delete', { danger: true })) await deleteUser(nvr);
  }

  async function deleteChannel(channel: VideoChannel): Promise<void> {
    // The channel is only marked here. The write must come before the reload, which would
    // otherwise bring the channel back unmarked.
    channel._destroy = true;
    await nvr.write();
    await nvr.reload();
  }

  const openOnvifSetupModal = dialogWithDraft(
    (place?: VideoChannel) => (place ? `ONVIF camera ${place.number}` : 'new ONVIF camera'),
    async (open, place) => {
      // Page is declared further down; that works because this runs only when the dialog is
      // opened.
      if (await nvr.mayLeave()) await open(OnvifDialog, { page, place });
    },
    () => nvr.reading.value && [undefined, ...nvr.videoDevice.channels],
  );
  const openEditChannelModal = dialogWithDraft(
    ({ number }: VideoChannel) => `settings of camera ${number}`,
    async (open, channel) => {
      // A truthy result from the dialog asks for the channel to be deleted, which happens after
      // the dialog has closed.
      if (await open(ChannelDialog, { page, channel })) await deleteChannel(channel);
    },
    () => nvr.reading.value?.channels,
  );

  // With all rights, a second-generation recorder offers Refresh and Delete NVR, another recorder
  // also Add ONVIF Camera, and a converter only Delete Converter.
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

  // Getters keep isRecorder and actions current; plain values would stay as they were when the
  // page was set up.
  const page = extendScreen(nvr, {
    get isRecorder() {
      return isRecorder.value;
    },
    get actions() {
      return actions.value;
    },
    refresh,
    removeUser,
    showActionSheet,
    /** Opens the camera at this place, or adds one if the place is free. */
    openNVRModal: (channel: VideoChannel) =>
      channel.placeholder ? openOnvifSetupModal(channel) : openEditChannelModal(channel),
    openEditUserModal: dialogWithDraft(
      "end user's login",
      (open): Promise<unknown> => open(LoginDialog, { page }),
      () => nvr.reading.value && [undefined],
    ),
  });
  return page;
}

/**
 * Derived from the function, so the type follows each change to the page without a second
 * declaration.
 */
export type PhoneNvr = ReturnType<typeof usePhoneNvr>;
