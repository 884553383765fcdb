import { hasStatus } from '@/common/api/http';
import { TIME_ZONES, TIME_ZONES_NVR2 } from '@/common/config/time-zones';
import { useEditor } from '@/common/forms/editor';
import { useForm } from '@/common/forms/form';
import { keepRecord } from '@/common/forms/keep-record';
import { whileSaving } from '@/common/forms/while-saving';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, ref, watch } from 'vue';
import { editedDevice } from '../devices/edited-device';
import { VideoDevice } from '../devices/video-device';
import { VideoDeviceService } from '../devices/video-device-service';

const SAVING = 'Saving...';

/** Adds the message for a device that can't be reached. */
export const reached = <T>(failed: string, work: Promise<T>): Promise<T> =>
  named(
    failed,
    work.catch((failure) => {
      throw hasStatus(failure, 409) ? refusal('Unable to connect to device.') : failure;
    }),
  );

/**
 * The editor for a recorder, or a converter for older cameras, with its cameras. `openList` leads back to the list of
 * devices. `sendsTimeZone` tells whether to send the time zone, because the device then sets its clock and can't be
 * reached for a while.
 */
export function useNvr(openList: () => Promise<unknown>, sendsTimeZone: () => boolean) {
  const { device_id } = useParams<{ device_id: string }>();
  const system_id = ControlSystemsService.currentControlSystem.id!;
  const form = useForm();
  /** The running work of the device, in words. */
  const works = ref<string[]>([]);
  const beginRefresh = lastRun();
  let wasRefreshed = false;

  async function during<T>(words: string, work: Promise<T>): Promise<T> {
    works.value.push(words);
    try {
      return await work;
    } finally {
      works.value.splice(works.value.indexOf(words), 1);
    }
  }

  const unread = new VideoDevice();
  const reading = useReading('device', async () => {
    const device = new VideoDevice();
    const failed = `An error occurred while getting ${deviceType.value} details.`;
    await named(failed, during('Loading...', device.get(device_id)));
    return device;
  });
  const videoDevice = computed(() => reading.value ?? unread);
  const deviceType = computed(() => {
    const type = videoDevice.value.device_type;
    return type === 'dvr' ? 'Converter' : (type ?? 'device');
  });
  watch(videoDevice, ({ device_type, channels }, before) => {
    if (before !== unread) form.pristine(); // it was read again
    if (device_type === 'nvr' && !channels.length && !wasRefreshed) void refreshChannels();
  });

  /** Saves all settings. */
  async function send(sendTimeZone: boolean): Promise<void> {
    const device = videoDevice.value;
    try {
      await during(SAVING, device.save(sendTimeZone));
    } catch (failure) {
      // After a failure, cameras that were to be deleted are shown again, and stay with the next save.
      for (const channel of device.channels) delete channel._destroy;
      throw failure;
    }
    form.pristine();
  }

  const write = () => reached(`An error occurred while saving the ${deviceType.value}.`, send(sendsTimeZone()));
  keepRecord(form, () => reading.value && editedDevice(reading.value));
  const editor = useEditor(form, {
    mayEdit: UserService.canEditVideoDevice(),
    write,
    name: () => videoDevice.value.name || 'The device',
    failed: 'An error occurred while saving the device.',
    leave: openList,
  });

  /** Reads the device and the system's list again, as the number of cameras that can be added may have changed. */
  function reload(): Promise<void> {
    VideoDeviceService.getVideoDevices(system_id).catch(log.debug);
    return reading.read();
  }

  /** Asks the recorder for its cameras. This replaces unsaved edits. */
  async function refreshChannels(): Promise<void> {
    const isLate = beginRefresh();
    wasRefreshed = true;
    const refreshing = during('Refreshing Channels...', videoDevice.value.refreshChannels());
    try {
      await reached('An error occurred while refreshing device channels.', refreshing);
    } catch (failure) {
      if (!isLate()) throw failure;
    }
    if (isLate()) return;
    alerts.push({ type: 'success', text: 'Channels refreshed' });
    await reload();
  }

  /** `type` is the name of the device in this front end, `done` the message after it was removed. */
  async function remove(work: Promise<unknown>, type: string, done: string): Promise<void> {
    await named(`An error occurred while removing the ${type}.`, during('Removing...', work));
    editor.cancel();
    alerts.push({ type: 'success', text: done });
  }

  return reactive({
    ...editor,
    form,
    reading,
    videoDevice,
    deviceType,
    timeZones: computed(() => (videoDevice.value.isGen2NVR ? TIME_ZONES_NVR2 : TIME_ZONES)),
    work: computed(() => works.value.at(-1)),
    during,
    reload,
    refreshChannels,
    send,
    write: () => (form.isReadonly ? write() : whileSaving(form, write)),
    isDeleting: computed(() => VideoDeviceService.isDeleting(videoDevice.value.id)),
    removeVideoDevice: (type = deviceType.value) =>
      remove(VideoDeviceService.remove(system_id, videoDevice.value), type, `Removing ${type}`),
    /** Removes the device from the system without resetting it. */
    forceDeleteVideoDevice(type = deviceType.value): Promise<void> {
      const { id, name } = videoDevice.value;
      return remove(VideoDeviceService.forceDelete(system_id, id!), type, `${type} ${name} deleted.`);
    },
  });
}

export type Nvr = ReturnType<typeof useNvr>;
