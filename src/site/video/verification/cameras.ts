import type { VideoVerification } from '@/common/api/video';
import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { showFailure } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { Camera } from '@/common/video/cameras/camera';
import { CamerasInAlarmService } from '@/common/video/cameras-in-alarm-service';
import { DateUtilsService } from '@/common/video/date-utils-service';
import { refDebounced } from '@vueuse/core';
import { computed, reactive, ref, shallowReactive } from 'vue';

type Device = VideoVerification['video_devices'][number];

const isRecorder = ({ device_type }: Pick<Camera | Device, 'device_type'>) => device_type === 'nvr';

/** The cameras of a system. Shows only those in alarm, or all. */
export function useCameras(control_system_id: Id, info: () => VideoVerification) {
  const cameras = shallowReactive<Camera[]>([]);
  const toggleCameras = ref(false);
  /** Delayed, so that the switch moves at once. To draw a dozen cameras takes a moment. */
  const isAll = refDebounced(toggleCameras, 50);

  const wanted = computed(() => cameras.filter(({ in_alarm }) => isAll.value || in_alarm));
  /** Leaves out a recorder's cameras that are switched off. */
  const shown = computed(() => [
    ...wanted.value.filter((camera) => isRecorder(camera) && camera.online),
    ...wanted.value.filter((camera) => !isRecorder(camera)),
  ]);

  async function takeIn(device: Device, alarmed: readonly number[]): Promise<void> {
    const { device_type, time_zone } = device;
    const time_zone_offset = isRecorder(device) ? await DateUtilsService.getOffsetForNVRTimezone(time_zone) : undefined;
    for (const { id, name, ...paths } of device.channels) {
      const in_alarm = alarmed.some((one) => sameId(one, id));
      const known = cameras.find((camera) => sameId(camera.id, id));
      if (known) {
        known.in_alarm = in_alarm;
        known.get().catch(log.debug); // its addresses expire
        continue;
      }
      const camera = new Camera(
        paths.channel_video_verification_path,
        paths.clips_video_verification_path,
        paths.trigger_video_verification_path,
        id,
      );
      cameras.push(Object.assign(camera, { name, device_type, time_zone_offset, in_alarm }));
    }
  }

  /** Reads which cameras are in alarm. This is repeated all the time; after a failure the last answer stays. */
  const reading = useReading(
    'cameras',
    async () => {
      const { dealer, video_devices } = info();
      const dealer_id = dealer.master_identifiers[0]?.dealer_id ?? dealer.id;
      const answer = await CamerasInAlarmService.getCamsInAlarm(dealer_id, control_system_id);
      const alarmed = answer.cameras.map(({ channel_id }) => channel_id);
      // Recorders come last, as they have to wait for their time zones.
      for (const device of video_devices.toSorted((a, b) => Number(isRecorder(a)) - Number(isRecorder(b))))
        await takeIn(device, alarmed).catch((failure) =>
          showFailure(failure, 'Unable to retrieve Time Zone for NVR  '),
        );
      return true;
    },
    { isLater: true, failed: '' },
  );

  return reactive({ all: cameras, toggleCameras, isAll, reading, wanted, shown });
}
