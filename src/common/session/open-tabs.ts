import { tabStore } from '@/common/device/tab-store';

// A tab that is opened by a link takes the session along. Whoever signs out in one of them means all.

const NAME = 'session';

/** Tabs that are opened from now on know it by the same name. */
export const nameSession = () => tabStore.set(NAME, `${Date.now()}-${Math.random()}`);

export function endElsewhere(): void {
  const tabs = new BroadcastChannel(NAME);
  tabs.postMessage(tabStore.get(NAME));
  tabs.close();
}

export function whenEndedElsewhere(end: () => unknown): void {
  new BroadcastChannel(NAME).onmessage = ({ data }) => {
    if (data && data === tabStore.get(NAME)) void end();
  };
}
