/*
 * Reads the video device named in the route and offers its settings for editing, saving and
 * deletion. One reactive `videoDevice` is shared by the reading, the editor and the removal, so
 * they work on the same fields. The returned object adds the choices and flags that depend on the
 * system's panel and services.
 */
import type { VideoChannel } from '@/common/api/video';
import { isVideoOnly } from '@/common/config/panel-models';
import { TIME_ZONES } from '@/common/config/time-zones';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { keepRecord } from '@/common/forms/keep-record';
import { useParams } from '@/common/router/router';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive } from 'vue';
import { editedDevice } from '../devices/edited-device';
import { VideoDevice } from '../devices/video-device';
import { VideoDeviceService } from '../devices/video-device-service';

/**
 * The 60 minutes repeat the limit `HOUR` in `VideoChannel.watch`, so the two have to change
 * together.
 */
export const PRIVACY = 'For customer privacy, video is only viewable for 60 minutes after the camera is added.';
export const VERIFICATION = 'Select to include camera in Central Station Video Verification.';

/**
 * The editor for the camera of this screen. `leave` leads back to its system, and `saved` is the message after a save.
 */
export function useCamera(form: Form, leave: () => Promise<unknown>, saved?: string) {
  // Only the boolean `true` forces the time zone into a save; the text "true" would not.
  const { device_id, force_send_tz } = useParams<{ device_id: string; force_send_tz?: boolean }>();
  // Taken once at setup, so a removal goes to this system even if the current one changes later.
  const { id: system_id, panels, services_manager: services } = ControlSystemsService.currentControlSystem;
  const hasPanel = !isVideoOnly(panels[0]?.hardware_model);
  const videoDevice = reactive(new VideoDevice()) as VideoDevice;
  // Undefined while the device has no channels; `clips` may only be read when there is one.
  const channel = computed(() => videoDevice.channels[0]);

  /** Choices for when motion is recorded. A schedule that was set elsewhere can only be removed. */
  const clips = computed((): Readonly<Record<string, VideoChannel['events_enabled']>> => ({
    Always: 'on',
    Never: 'off',
    ...(hasPanel && { 'Only When Armed': 'armed' }),
    ...(channel.value.events_enabled === 'scheduled' && { Scheduled: 'scheduled' }),
  }));

  const reading = useReading('camera', () => videoDevice.get(device_id).then(() => videoDevice), {
    failed: 'An error occurred while getting camera details.',
  });

  // Gives no record before the reading has a value, so the blank fields of the new device are not
  // taken for the user's edits.
  keepRecord(form, () => reading.value && editedDevice(videoDevice));
  // `mayEdit` is settled here, while `write` and `name` look at the device when they are called.
  const editor = useEditor(form, {
    mayEdit: UserService.canEditVideoDevice(),
    /**
     * Only sends the time zone if it was changed, because the camera then sets its clock and can't be reached for a
     * while.
     */
    write: () => videoDevice.save(force_send_tz === true || videoDevice.isClockChanged()),
    name: () => videoDevice.name || 'The camera',
    failed: 'An error occurred while saving the camera.',
    saved: saved ? () => saved : undefined,
    leave,
  });

  async function removeVideoDevice(): Promise<void> {
    // The id is noted as soon as a deletion starts and stays noted if it fails. A second call
    // therefore only takes the device out of the system, unless it is a second-generation
    // recorder.
    const removing = VideoDeviceService.remove(system_id!, videoDevice);
    await named('An error occurred while deleting the camera.', removing);
    // Reached only after a successful removal; a failure leaves the user on the screen with the
    // form as it was.
    form.pristine();
    await leave();
    alerts.push({ type: 'success', text: 'Removing Camera' });
  }

  // `reactive` unwraps the computed values, so users of this object read `clips` or `isDeleting`
  // without `.value`.
  return reactive({
    ...editor,
    videoDevice,
    channel,
    reading,
    hasPanel,
    hasVerification: services.video_verification_enabled === true,
    timeZones: TIME_ZONES,
    clips,
    isDeleting: computed(() => VideoDeviceService.isDeleting(videoDevice.id)),
    removeVideoDevice,
  });
}

export type CameraScreen = ReturnType<typeof useCamera>;
