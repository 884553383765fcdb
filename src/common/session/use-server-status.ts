import { useIntervalFn } from '@vueuse/core';
import { computed, ref } from 'vue';
import { PulseService, type ServerState } from './server-status';

/** For the outage screen. Calls `leave` when the outage is over. */
export function useServerStatus(product: string, isOver: (state: ServerState) => boolean, leave: () => unknown) {
  const serverState = ref(PulseService.serverState);
  const message = computed(() => serverState.value?.client_message?.replace('[Product_Name]', product));

  // Does not ask at once if the status has just been read.
  const { pause, isActive } = useIntervalFn(read, 30_000, { immediateCallback: !serverState.value?.outage });
  async function read(): Promise<void> {
    const now = await PulseService.getServerStatus().catch(() => undefined);
    const hasLeft = !isActive.value;
    if (!now || hasLeft) return;
    serverState.value = now;
    if (!isOver(now)) return;
    pause();
    leave();
  }

  return { serverState, message };
}
