import { log } from '@/common/lib/log';
import { useIntervalFn, useTimeoutFn, whenever } from '@vueuse/core';
import { computed, reactive, ref, watch } from 'vue';
import type { Camera } from './camera';

// Milliseconds.
const [NEXT, NEXT_OF_RECORDER, RETRY] = [250, 5000, 500];
/** So long a camera fails before it is read anew: a few times soon, then now and then. */
const [OUTDATED, LONG_OUTDATED, SOON] = [5000, 60_000, 3];

/**
 * The pictures of a camera: each is asked for once the one before it is there, and takes its place when it has loaded. So
 * the last good one stays. Addresses end; a camera that fails for a while is read anew. Out of sight it stands still.
 */
export function useSnapshots(of: () => Camera, isInSight = () => true) {
  const camera = computed(of);
  const wanted = computed(() => camera.value.jpeg_url ?? '');
  const shown = ref('');
  const pictures = computed(() => [...new Set([shown.value, wanted.value])].filter(Boolean));

  const isDue = ref(false);
  whenever(
    () => isDue.value && isInSight(),
    () => {
      camera.value.refreshJpegUrl();
      const now = Date.now();
      camera.value.fps = (1000 / (now - (camera.value.jpeg_retry ?? 0))).toFixed(2);
      camera.value.jpeg_retry = now;
    },
    { flush: 'sync' },
  );
  const next = useTimeoutFn(
    () => (isDue.value = true),
    () => (camera.value.device_type === 'nvr' ? NEXT_OF_RECORDER : NEXT),
    { immediate: false },
  );
  const retry = useTimeoutFn(() => camera.value.refreshJpegUrl(), RETRY, { immediate: false });
  // Another address may come from elsewhere meanwhile.
  watch(wanted, () => {
    isDue.value = false;
    next.stop();
    retry.stop();
  });
  watch(camera, () => (shown.value = ''));

  function loaded(url: string): void {
    if (url !== wanted.value) return;
    shown.value = url;
    camera.value.showing_jpeg = true;
    camera.value.retry_count = 0;
    if (camera.value.available) next.start();
    else camera.value.fps = 0;
  }

  function failed(url: string): void {
    if (url !== wanted.value) return;
    const { available, error_url, retry_count, jpeg_retry = 0 } = camera.value;
    if (!available) camera.value.jpeg_url = error_url;
    else if (Date.now() - jpeg_retry > (retry_count < SOON ? OUTDATED : LONG_OUTDATED)) void renew(camera.value);
    else retry.start();
  }

  // The first answer may have been lost.
  useIntervalFn(() => {
    if (!wanted.value) camera.value.get().catch(log.debug);
  }, OUTDATED);

  return reactive({ shown, pictures, loaded, failed });
}

async function renew(camera: Camera): Promise<void> {
  const { jpeg_url } = camera;
  camera.retry_count++;
  camera.jpeg_retry = Date.now();
  await camera.get().catch(log.debug);
  if (camera.jpeg_url === jpeg_url) camera.refreshJpegUrl();
}
