import { createOnce, mayBeTried } from '@/common/api/create-once';
import { hasStatus, HttpFailure, isUnanswered } from '@/common/api/http';
import type { Form } from '@/common/forms/form';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { named, refusal } from '@/common/ui/failures';
import { promiseTimeout } from '@vueuse/core';
import { computed, reactive, ref, type Ref } from 'vue';
import type { VideoDevice } from './video-device';
import { VideoDeviceService } from './video-device-service';

interface Ways {
  readonly types: readonly VideoDevice['device_type'][];
  /** The time in ms that a new device needs before it can be set up. */
  readonly pause: number;
  /** Called as soon as the device was added. */
  readonly added: () => unknown;
  /** Opens the device's page. */
  readonly open: (device: VideoDevice) => unknown;
  /** Whether the user is still waiting. */
  readonly isOpen: () => boolean;
}

const SEARCHING = 'Attempting to Connect';
const SAVING = 'Saving Video Device...';

/** Finds a device by the number on its label, and adds it to the current system. */
export function useAddDevice(form: Form, { types, pause, added, open, isOpen }: Ways) {
  const system_id = ControlSystemsService.currentControlSystem.id!;
  /** A found recorder or converter, for which more data is needed before it is added. */
  const videoDevice = ref() as Ref<VideoDevice | undefined>;
  /** The running work, in words. */
  const work = ref<typeof SEARCHING | typeof SAVING>();
  const searchError = ref('');
  /** The number on the device's label, as typed. */
  const identifier = ref('');
  const wanted = () => identifier.value.replaceAll(':', '').trim().toUpperCase();
  const like = () => ['video device', system_id, wanted()];

  async function findOwn(): Promise<VideoDevice | undefined> {
    const devices = Object.values(await VideoDeviceService.getVideoDevices(system_id)).flat() as VideoDevice[];
    return devices.find(({ serial_number, mac_address }) => [serial_number, mac_address].includes(wanted()));
  }
  /** A device that was added by a save without an answer is no longer available, and is looked for in the system. */
  async function search(): Promise<VideoDevice> {
    try {
      return await VideoDeviceService.searchAvailable(wanted());
    } catch (failure) {
      const own = hasStatus(failure, 404) && mayBeTried(...like()) && (await findOwn());
      if (!own) throw failure;
      return own;
    }
  }
  const save = (device: VideoDevice) =>
    createOnce<object, VideoDevice, unknown>(
      device,
      {},
      {
        like: like(),
        create: () => VideoDeviceService.save(system_id, device),
        find: findOwn,
        update(made) {
          const { name, local_username, local_password } = device;
          made.noteSettings();
          return Object.assign(made, { name, local_username, local_password }).save(false);
        },
      },
    );

  /** Finds the device, or says why it can't be added. */
  async function find(): Promise<VideoDevice | string> {
    work.value = SEARCHING;
    try {
      const device = await search();
      const { connected, message } = device.getConnectionStatus();
      if (connected) return types.includes(device.device_type) ? device : 'Unsupported Device Type';
      return message;
    } catch (failure) {
      return hasStatus(failure, 404)
        ? 'Not Found. Check the number, and whether the device belongs to another system.'
        : (failure instanceof HttpFailure && failure.statusText) || 'Device Offline';
    } finally {
      work.value = undefined;
    }
  }

  async function add(device: VideoDevice): Promise<void> {
    work.value = SAVING;
    try {
      await named(`Error saving the ${types[0]}`, save(device));
      form.pristine();
      void added();
      await promiseTimeout(pause);
    } catch (failure) {
      if (isUnanswered(failure)) void added(); // the device may have been added anyway
      throw failure;
    } finally {
      work.value = undefined;
    }
    if (isOpen()) await open(device);
  }

  return reactive({
    identifier,
    videoDevice,
    work,
    /** True while the device is being added, which can't be cancelled. */
    isSaving: computed(() => work.value === SAVING),
    searchError,
    /**
     * The main button: looks for the device and adds it, also if the user has left. Recorders are added in a second step,
     * after the user has named them. Who leaves before gives them up.
     */
    async next(): Promise<void> {
      if (videoDevice.value) return add(videoDevice.value);
      searchError.value = '';
      const found = await find();
      if (typeof found === 'string') {
        if (types[0] === 'camera' && !isOpen()) throw refusal(`${wanted()} was not added. ${found}`);
        searchError.value = found;
      } else if (found.device_type === 'camera') await add(found);
      else videoDevice.value = found;
    },
  });
}
export type AddDevice = ReturnType<typeof useAddDevice>;
