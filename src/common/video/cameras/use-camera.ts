import type { VideoChannel } from '@/common/api/video';
import { TIME_ZONES } from '@/common/config/time-zones';
import { lastRun } from '@/common/lib/last-run';
import { same } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { computed, reactive, ref } from 'vue';
import { VideoDevice } from '../devices/video-device';
import { VideoDeviceService } from '../devices/video-device-service';

export const PRIVACY = 'For customer privacy, video is only viewable for 60 minutes after the camera is added.';
export const VERIFICATION = 'Select to include camera in Central Station Video Verification.';

/** The camera of this screen. `leave` leads back to its system, with the words `saved` after a save. */
export function useCamera(leave: () => Promise<unknown>, saved?: string) {
  const { device_id, force_send_tz } = useParams<{ device_id: string; force_send_tz?: boolean }>();
  const { panels, services_manager: services } = ControlSystemsService.currentControlSystem;
  const isVideoOnly = panels[0]?.hardware_model === 'Video Only';
  const videoDevice = ref(new VideoDevice());
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  const channel = computed(() => videoDevice.value.channels[0]);

  /** When motion is recorded. A schedule can only be given up here. */
  const clips = computed((): Readonly<Record<string, VideoChannel['events_enabled']>> => ({
    Always: 'on',
    Never: 'off',
    ...(!isVideoOnly && { 'Only When Armed': 'armed' }),
    ...(channel.value.events_enabled === 'scheduled' && { Scheduled: 'scheduled' }),
  }));

  const begin = lastRun();
  async function load(): Promise<void> {
    const isLate = begin();
    status.value = 'loading';
    const device = new VideoDevice();
    try {
      await device.get(device_id);
      if (isLate()) return;
      videoDevice.value = device;
      status.value = 'ready';
    } catch (json) {
      if (isLate()) return;
      status.value = 'failed';
      alerts.push({ type: 'error', text: 'An error occurred while getting camera details.', json });
    }
  }
  void load();

  /** Says how it went. Who has gone elsewhere meanwhile stays there, and so does who has more to do here. */
  async function finish(work: Promise<unknown>, failed: string, done?: string, isOver = () => true): Promise<void> {
    const change = stateChange;
    try {
      await work;
    } catch (json) {
      alerts.push({ type: 'error', text: failed, json });
      return;
    }
    if (stateChange === change && isOver()) await leave();
    if (done) alerts.push({ type: 'success', text: done });
  }

  /** With another time zone the camera sets its clock anew, and can't be reached meanwhile. */
  function save(timeZonePristine: boolean, dstPristine: boolean): Promise<void> {
    const sendTimeZone = force_send_tz === true || !timeZonePristine || !dstPristine;
    const sent = videoDevice.value.toJson();
    const work = videoDevice.value.save(sendTimeZone);
    const isOver = () => same(videoDevice.value.toJson(), sent);
    return finish(work, 'An error occurred while saving the camera.', saved, isOver);
  }

  const isDeleting = computed(() => VideoDeviceService.isDeleting(videoDevice.value.id));
  /** A camera that did not let itself be deleted is removed from the system alone. */
  function removeVideoDevice(): Promise<void> {
    const id = videoDevice.value.id!;
    const work = isDeleting.value ? VideoDeviceService.forceDelete(id) : VideoDeviceService.delete(id);
    return finish(work, 'An error occurred while deleting the camera.', 'Removing Camera');
  }

  return reactive({
    videoDevice,
    channel,
    status,
    isVideoOnly,
    hasVerification: services.video_verification_enabled === true,
    timeZones: TIME_ZONES,
    clips,
    isDeleting,
    load,
    save,
    removeVideoDevice,
  });
}

export type CameraScreen = ReturnType<typeof useCamera>;
