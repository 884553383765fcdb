import { MINUTE, HOUR } from '@/common/lib/time-spans';
import { lastRun } from '@/common/lib/last-run';
import type { Camera } from '@/common/video/cameras/camera';
import { showFailure } from '@/common/ui/failures';
import { computed, reactive, ref, shallowRef } from 'vue';

/**
 * What a clock that is so many hours ahead of UTC shows at this time. The returned date shows the same in local time.
 */
export function onClock(hours: number, time: Date): Date {
  const own = -time.getTimezoneOffset() * MINUTE;
  return new Date(time.getTime() + hours * HOUR - own);
}

/** The stream that is being watched. There is only one: from a recorder's camera, live or recorded. */
export function useRecorderStream(cameras: readonly Camera[], lastAlarm: () => string | undefined) {
  const activeNVRCamera = shallowRef<Camera>();
  const watching = ref<'LIVE' | 'ALARM' | 'PLAYBACK'>('LIVE');
  const hasFailed = ref(false);
  const begin = lastRun();
  /** Where "View Alarm" begins: half a minute before the alarm. */
  const alarm_stream_date = computed(() => {
    const alarm = lastAlarm();
    return alarm ? new Date(Date.parse(alarm) - MINUTE / 2) : undefined;
  });

  function close(): void {
    begin();
    activeNVRCamera.value = undefined;
    for (const camera of cameras) camera.deleteExistingStream();
  }

  async function open(camera: Camera, kind: typeof watching.value, start?: Date): Promise<void> {
    close();
    const isLate = begin();
    activeNVRCamera.value = camera;
    watching.value = kind;
    hasFailed.value = false;
    camera.stream_user_start_time = new Date();
    try {
      await camera.getNVRCameraStream(start);
    } catch (failure) {
      if (isLate()) return;
      hasFailed.value = true;
      showFailure(failure, 'Error playing video for camera. ');
    }
  }

  const recorded = (camera: Camera, time: Date) => onClock(camera.time_zone_offset ?? 0, time);

  /** The time on the recorder's clock that the stream has reached. */
  function position(camera: Camera): Date {
    const now = new Date();
    if (!camera.stream_playback) return recorded(camera, now);
    const elapsed = now.getTime() - camera.stream_user_start_time!.getTime();
    return new Date(camera.stream_start_time!.getTime() + elapsed);
  }
  const step = (camera: Camera, by: number) => open(camera, 'PLAYBACK', new Date(position(camera).getTime() + by));

  return reactive({
    activeNVRCamera,
    watching,
    hasFailed,
    alarm_stream_date,
    close,
    goToLiveStream: (camera: Camera) => open(camera, 'LIVE'),
    goToAlarmStream: (camera: Camera) => open(camera, 'ALARM', recorded(camera, alarm_stream_date.value!)),
    goBackInStream: (camera: Camera) => step(camera, -MINUTE),
    /** A live stream can't go forward. */
    goForwardInStream: async (camera: Camera) => {
      if (camera.stream_playback) await step(camera, MINUTE);
    },
  });
}
