import { tabStore } from '@/common/device/tab-store';

// A tab opened from a link shares the session of the first tab. Signing out in one of them ends the session in all.

const NAME = 'session';

/** Gives the session a name, which tabs opened from now on share. */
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
