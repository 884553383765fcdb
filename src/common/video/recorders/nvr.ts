import { hasStatus } from '@/common/api/http';
import type { VideoDeviceBody } from '@/common/api/video';
import { TIME_ZONES, TIME_ZONES_NVR2 } from '@/common/config/time-zones';
import { useForm } from '@/common/forms/form';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { same } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { computed, reactive, ref } from 'vue';
import { VideoDevice } from '../devices/video-device';
import { VideoDeviceService } from '../devices/video-device-service';

const SAVING = 'Saving...';

/** A device that can't be reached has no more to say. */
export function tellFailure(json: unknown, text: string): void {
  if (hasStatus(json, 409)) alerts.push({ type: 'error', text: 'Unable to connect to device.' });
  else alerts.push({ type: 'error', text, json });
}

/** A recorder, or a converter of older cameras, with all that it sees. `openList` leads back to where it was chosen. */
export function useNvr(openList: () => Promise<unknown>) {
  const { device_id } = useParams<{ device_id: string }>();
  const form = useForm();
  form.isReadonly = !UserService.canEditVideoDevice();
  const videoDevice = ref(new VideoDevice());
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  /** What keeps the device busy, in words. */
  const works = ref<string[]>([]);
  /** As the cloud has it. */
  let saved: VideoDeviceBody | undefined;
  let channelsRefreshed = false;
  const beginLoad = lastRun();
  const beginRefresh = lastRun();

  const deviceType = computed(() => {
    const type = videoDevice.value.device_type;
    return type === 'dvr' ? 'Converter' : (type ?? 'device');
  });
  const timeZones = computed(() => (videoDevice.value.isGen2NVR ? TIME_ZONES_NVR2 : TIME_ZONES));

  async function during<T>(words: string, work: Promise<T>): Promise<T> {
    works.value.push(words);
    try {
      return await work;
    } finally {
      works.value.splice(works.value.indexOf(words), 1);
    }
  }

  const isSaving = computed(() => works.value.includes(SAVING));
  const isChanged = () => status.value === 'ready' && !same(videoDevice.value.toJson(), saved);
  /** Nothing that was changed here is missed any more. */
  function pristine(): void {
    saved = videoDevice.value.toJson();
  }

  // Not all that changes has a field on the page.
  keepUnsaved({
    get dirty() {
      return isChanged();
    },
    get isReadonly() {
      return isSaving.value;
    },
    pristine,
    edits: () => form.edits(),
    redo: (edit) => form.redo(edit),
  });

  async function leave(): Promise<void> {
    pristine();
    await openList();
  }
  /** Begun before a work: the way on after it, for who is still here. */
  function wayOn(): () => Promise<void> {
    const change = stateChange;
    return async () => {
      if (stateChange === change) await leave();
    };
  }

  async function getVideoDevice(): Promise<void> {
    const isLate = beginLoad();
    const device = new VideoDevice();
    if (status.value === 'failed') status.value = 'loading';
    try {
      await during('Loading...', device.get(device_id));
    } catch (json) {
      if (isLate()) return;
      status.value = 'failed';
      alerts.push({ type: 'error', text: `An error occurred while getting ${deviceType.value} details.`, json });
      return;
    }
    if (isLate()) return;
    videoDevice.value = device;
    pristine();
    status.value = 'ready';
    const isNew = device.device_type === 'nvr' && device.channels.length === 0;
    if (isNew && !channelsRefreshed) void refreshChannels();
  }
  void getVideoDevice();

  /** After a change: how many more cameras the system takes is no longer what it was. */
  function reload(): Promise<void> {
    VideoDeviceService.getVideoDevices().catch(log.debug);
    return getVideoDevice();
  }

  /** Asks the recorder which cameras it has. What was edited makes place for its answer. */
  async function refreshChannels(): Promise<void> {
    const isLate = beginRefresh();
    channelsRefreshed = true;
    try {
      await during('Refreshing Channels...', videoDevice.value.refreshChannels());
    } catch (failure) {
      if (!isLate()) tellFailure(failure, 'An error occurred while refreshing device channels.');
      return;
    }
    if (isLate()) return;
    alerts.push({ type: 'success', text: 'Channels refreshed' });
    await reload();
  }

  /** All that stands here. With its time zone the device sets its clock anew, and can't be reached meanwhile. */
  async function send(sendTimeZone: boolean): Promise<void> {
    const sent = videoDevice.value.toJson();
    await during(SAVING, videoDevice.value.save(sendTimeZone));
    saved = sent;
  }
  function saveVideoDeviceFailed(json: unknown): void {
    // A camera that is still there is shown, and not removed by the next save.
    for (const channel of videoDevice.value.channels) delete channel._destroy;
    alerts.push({ type: 'error', text: `An error occurred while saving the ${deviceType.value}.`, json });
  }
  /** True when the cloud has taken it. */
  async function save(sendTimeZone: boolean): Promise<boolean> {
    try {
      await send(sendTimeZone);
    } catch (json) {
      saveVideoDeviceFailed(json);
      return false;
    }
    return true;
  }

  /** One that did not let itself be deleted is removed from the system alone. */
  const isDeleting = computed(() => VideoDeviceService.isDeleting(videoDevice.value.id));
  /** `type` is what the front end calls it, `done` what it says once it is gone. */
  async function remove(work: Promise<unknown>, type: string, done: string): Promise<void> {
    const goOn = wayOn();
    try {
      await during('Removing...', work);
    } catch (json) {
      alerts.push({ type: 'error', text: `An error occurred while removing the ${type}.`, json });
      return;
    }
    await goOn();
    alerts.push({ type: 'success', text: done });
  }
  function removeVideoDevice(type = deviceType.value): Promise<void> {
    const id = videoDevice.value.id!;
    const work = isDeleting.value ? VideoDeviceService.forceDelete(id) : VideoDeviceService.delete(id);
    return remove(work, type, `Removing ${type}`);
  }

  return reactive({
    form,
    videoDevice,
    deviceType,
    timeZones,
    status,
    work: computed(() => works.value.at(-1)),
    isSaving,
    isChanged,
    leave,
    wayOn,
    during,
    getVideoDevice,
    reload,
    refreshChannels,
    send,
    saveVideoDeviceFailed,
    save,
    isDeleting,
    remove,
    removeVideoDevice,
  });
}

export type Nvr = ReturnType<typeof useNvr>;
