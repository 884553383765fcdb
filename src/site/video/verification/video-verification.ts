import { isRefusal } from '@/common/api/http';
import type { VideoVerification } from '@/common/api/video';
import { lastRun } from '@/common/lib/last-run';
import { encrypt } from '@/common/lib/scramble';
import { isChanging } from '@/common/router/current';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { endSession } from '@/common/session/return-place';
import { ControlSystemService } from '@/common/systems/control-system-service';
import { useIntervalFn } from '@vueuse/core';
import { computed, nextTick, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue';
import { hasSharingEnded } from '../../login/shared-session';
import { useCameras } from './cameras';
import { type Clip, useClips } from './clips';
import { switchToDealerToken, switchToLinkToken } from './dealer-token';
import { useRecorderStream } from './recorder-stream';

/**
 * Milliseconds between two reads. These find new alarms, and renew the addresses of the pictures before they expire.
 */
const REFRESH_VV_INFO_TIME = 30_000;
/** The key with which the system's id is encoded in the address. */
const VV_KEY = 'video';

/** The page on which a central station looks at a system in alarm. */
export function useVideoVerification() {
  const { control_system_id } = useParams<{ control_system_id: string }>();
  const states = useStates();
  const place = useCurrentState();
  /** The last answer. It stays if a later read fails. */
  const info = shallowRef<VideoVerification>();
  const state = ref<'loading' | 'failed' | 'quiet' | 'alarm'>('loading');
  const clip = shallowRef<Clip>();

  const last_alarm_at = computed(() => info.value?.panels[0]?.last_alarm_at ?? undefined);
  const cameras = useCameras(control_system_id, () => info.value!);
  const clips = useClips(() => cameras.wanted);
  const stream = useRecorderStream(cameras.all, () => last_alarm_at.value);
  onScopeDispose(stream.close);
  watch(() => cameras.isAll, clips.getClips);

  function switchTokenFor({ dealer }: VideoVerification): void {
    if (dealer.video_verification_strategy !== 'master_identifier') return;
    switchToDealerToken(dealer);
    if (!('vv' in place.value.extra)) void states.rename({}, { vv: encrypt(control_system_id, VV_KEY) });
  }

  const begin = lastRun();
  async function refresh(): Promise<void> {
    const isLate = begin();
    if (hasSharingEnded()) {
      endSession();
      await states.go('page.login');
      return;
    }
    // If the user began to leave the page, but stayed after all, the link's token is already gone. So it is used again.
    if (!UserService.auth_token && !isChanging()) switchToLinkToken(place.value.extra.vv);
    try {
      const answer = await ControlSystemService.video_verification_info(control_system_id);
      if (isLate()) return;
      info.value = answer;
      state.value = 'alarm';
      switchTokenFor(answer);
      await cameras.reading.read();
    } catch (failure) {
      if (isLate()) return;
      // The link has expired, but the signed-in user may go on watching.
      if (failure === 'STALE_STATE_CALL' && UserService.isAuthenticated()) return refresh();
      if (isRefusal(failure)) {
        state.value = 'quiet';
        stream.close();
      } else if (state.value === 'loading') state.value = 'failed';
    }
    if (!isLate() && state.value === 'alarm') await clips.getClips();
  }
  useIntervalFn(refresh, REFRESH_VV_INFO_TIME, { immediateCallback: true });
  // After a sign-out in another tab, the pictures must disappear.
  useIntervalFn(() => {
    if (hasSharingEnded()) void refresh();
  }, 1000);

  /** A clip that is chosen again starts from its beginning. */
  async function setClipURL(chosen: Clip): Promise<void> {
    stream.close();
    clip.value = undefined;
    await nextTick();
    clip.value = chosen;
  }

  return reactive({
    info,
    state,
    last_alarm_at,
    fps: 'fps' in place.value.extra,
    cameras,
    clips,
    stream,
    clip,
    refresh,
    setClipURL,
  });
}
