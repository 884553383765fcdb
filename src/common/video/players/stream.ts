import { log } from '@/common/lib/log';
import { type Ref, ref, watch } from 'vue';

const MANIFEST_TIMEOUT = 20_000;

/** The address is enough to see the camera, so the browser must not store it with the film. */
const fetchSetup = ({ url }: { url: string }, how: RequestInit) => new Request(url, { ...how, cache: 'no-store' });

/** Plays an HLS stream in a video element, while both exist. The player's code is loaded with the first stream. */
export function useStream(element: Readonly<Ref<HTMLVideoElement | null>>, address: () => string | undefined) {
  const isBroken = ref(false);

  watch(
    [element, address] as const,
    async ([video, url], _before, onCleanup) => {
      isBroken.value = false;
      if (!video || !url) return;
      let end = () => {};
      let isOver = false;
      onCleanup(() => {
        isOver = true;
        end();
      });
      const player = await import('hls.js/light').catch(log.debug);
      if (isOver) return;
      if (!player) {
        isBroken.value = true;
        return;
      }
      const { default: Hls, FetchLoader } = player;
      const hls = new Hls({ manifestLoadingTimeOut: MANIFEST_TIMEOUT, loader: FetchLoader, fetchSetup });
      end = () => hls.destroy();
      hls.on(Hls.Events.MANIFEST_PARSED, () => void video.play().catch(log.debug));
      hls.on(Hls.Events.ERROR, (_event, { fatal }) => {
        isBroken.value ||= fatal;
      });
      hls.loadSource(url);
      hls.attachMedia(video);
    },
    { immediate: true, flush: 'post' },
  );

  return isBroken;
}
