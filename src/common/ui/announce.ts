/** By then a screen reader has taken the text over. It must not be found on a later screen. */
const TAKEN = 3000;

const region = document.createElement('div');
region.className = 'unseen';
region.role = 'status';
region.ariaAtomic = 'false'; // of several messages, each is read once
document.body.append(region); // screen readers only notice what changes in a region that is there

/** Tells screen readers of something that others see on the screen itself. */
export function announce(text: string): void {
  const message = document.createElement('p');
  message.textContent = text;
  region.append(message);
  setTimeout(() => message.remove(), TAKEN);
}
