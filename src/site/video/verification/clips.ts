/*
 * Collects the clips of the given cameras and offers them as one filtered, sorted list. `getClips`
 * asks the cameras in parallel and files each answer under its camera; the list is computed from
 * these entries, so it follows changes of the filter and of the cameras without another request.
 */
import type { VideoClip } from '@/common/api/video';
import { date } from '@/common/filters/dates';
import { log } from '@/common/lib/log';
import type { Camera } from '@/common/video/cameras/camera';
import { computed, reactive, ref, shallowReactive } from 'vue';

export interface Clip extends VideoClip {
  readonly camera_name: string;
  readonly time: string;
}

const isOfAlarm = ({ origin_event_type }: VideoClip) => origin_event_type === 'MANUAL';

/** The recorded clips of these cameras, the newest first. */
export function useClips(cameras: () => readonly Camera[]) {
  const clipsToView = ref<'ALARM' | 'ALL'>('ALARM');
  /** If a camera doesn't answer, its known clips stay. */
  const known = shallowReactive(new Map<Camera, readonly Clip[]>());
  // A count and not a flag, because reads may overlap: the first to finish must not end the busy
  // state of the second.
  const reads = ref(0);

  const clips = computed(() =>
    cameras()
      .flatMap((camera) => known.get(camera) ?? [])
      .filter((clip) => clipsToView.value === 'ALL' || isOfAlarm(clip))
      .sort((a, b) => b.created_at.localeCompare(a.created_at)),
  );

  async function read(camera: Camera): Promise<void> {
    const found = await camera.getVVClips();
    const camera_name = camera.name ?? '';
    known.set(
      camera,
      found.map(({ clip }) => ({ ...clip, camera_name, time: date(clip.created_at, 'hh:mm:ss a') })),
    );
  }

  async function getClips(): Promise<void> {
    reads.value++;
    // Failures are caught per camera, so one of them neither hides the clips of the others nor
    // skips the countdown below.
    await Promise.all(cameras().map((camera) => read(camera).catch(log.debug)));
    reads.value--;
  }

  return reactive({ clipsToView, clips, clipsBusy: computed(() => reads.value > 0), isOfAlarm, getClips });
}
