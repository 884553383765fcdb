import { MINUTE } from '@/common/lib/time-spans';
import { log } from '@/common/lib/log';
import { useIntervalFn, useTimeoutFn, whenever } from '@vueuse/core';
import { computed, reactive, ref, watch } from 'vue';
import type { Camera } from './camera';

// Milliseconds.
const [NEXT, NEXT_OF_RECORDER, RETRY] = [250, 5000, 500];
/** The times of failure after which a camera's details are read again: a few times soon, later less often. */
const [OUTDATED, LONG_OUTDATED, SOON] = [5000, MINUTE, 3];

/**
 * Loads the snapshots of a camera one after the other. A new one is only shown after it was loaded, so the last good
 * picture stays. As their addresses expire, the camera's details are read again after some failures. Stops while the
 * camera is out of view.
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
  // The address may also be changed by other code.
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

  // Reads the details if the first read has failed.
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
