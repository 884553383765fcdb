import { createOnce, mayBeTried } from '@/common/api/create-once';
import { hasStatus, HttpFailure, isUnanswered } from '@/common/api/http';
import type { Form } from '@/common/forms/form';
import { lastRun } from '@/common/lib/last-run';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { named } from '@/common/ui/failures';
import { promiseTimeout } from '@vueuse/core';
import { computed, reactive, ref, type Ref } from 'vue';
import type { VideoDevice } from './video-device';
import { VideoDeviceService } from './video-device-service';

interface Ways {
  readonly types: readonly VideoDevice['device_type'][];
  /** How long a new device needs until it can be set up, in ms. */
  readonly pause: number;
  /** At once when the system has it. */
  readonly added: () => unknown;
  /** The device's own page, for who waits for it. */
  readonly open: (device: VideoDevice) => unknown;
}

const SEARCHING = 'Attempting to Connect';
const SAVING = 'Saving Video Device...';

/** Finds a device by what stands on it, and adds it to the system on the screen. */
export function useAddDevice(form: Form, { types, pause, added, open }: Ways) {
  const system_id = ControlSystemsService.currentControlSystem.id!;
  /** A recorder or converter that was found: more is asked before it is added. */
  const videoDevice = ref() as Ref<VideoDevice | undefined>;
  /** What takes its time, in words. */
  const work = ref<typeof SEARCHING | typeof SAVING>();
  const searchError = ref('');
  const begin = lastRun();
  /** What stands on the device, as it was typed. */
  const identifier = ref('');
  const wanted = () => identifier.value.replaceAll(':', '').trim().toUpperCase();
  const like = () => ['video device', system_id, wanted()];

  async function findOwn(): Promise<VideoDevice | undefined> {
    const devices = Object.values(await VideoDeviceService.getVideoDevices(system_id)).flat() as VideoDevice[];
    return devices.find(({ serial_number, mac_address }) => [serial_number, mac_address].includes(wanted()));
  }
  /** One that was added by a save without an answer is not free any more. */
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

  async function find(): Promise<VideoDevice | undefined> {
    searchError.value = '';
    work.value = SEARCHING;
    try {
      const device = await search();
      const { connected, message } = device.getConnectionStatus();
      if (connected && types.includes(device.device_type)) return device;
      searchError.value = connected ? 'Unsupported Device Type' : message;
    } catch (failure) {
      searchError.value = (failure instanceof HttpFailure && failure.statusText) || 'Device Offline';
    } finally {
      work.value = undefined;
    }
    return undefined;
  }

  async function add(device: VideoDevice): Promise<void> {
    const isLate = begin();
    work.value = SAVING;
    try {
      await named(`Error saving the ${types[0]}`, save(device));
      form.pristine();
      void added();
      await promiseTimeout(pause);
    } catch (failure) {
      if (isUnanswered(failure)) void added(); // it may be there all the same
      throw failure;
    } finally {
      work.value = undefined;
    }
    if (!isLate()) await open(device);
  }

  return reactive({
    identifier,
    videoDevice,
    work,
    /** Can't be taken back any more. */
    isSaving: computed(() => work.value === SAVING),
    searchError,
    /** Looks for the device. One that was found is added, a recorder once it has its name. */
    async next(): Promise<void> {
      if (videoDevice.value) return add(videoDevice.value);
      const isLate = begin();
      const device = await find();
      if (!device || isLate()) return;
      if (device.device_type === 'camera') await add(device);
      else videoDevice.value = device;
    },
  });
}
export type AddDevice = ReturnType<typeof useAddDevice>;
