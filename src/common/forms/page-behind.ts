import { wait } from '@/common/lib/wait';
import { alerts } from '@/common/ui/alerts';
import { toRaw } from 'vue';

const textsOnPage = (selector: string) =>
  [...document.querySelectorAll<HTMLInputElement>(selector)].map((part) => part.value ?? part.textContent);

/** The texts of a dialog's properties and of the records among them. Getters are left out, as they may do work. */
function textsIn(value: unknown, levels = 3): string[] {
  if (typeof value === 'string') return [value];
  if (levels === 0 || typeof value !== 'object' || value === null) return [];
  const parts = Object.values(Object.getOwnPropertyDescriptors(toRaw(value)));
  return parts.flatMap((part) => textsIn(part.value, levels - 1));
}

/**
 * For development: closing a dialog drops what was typed in it. So neither the page behind it nor the records that the
 * dialog was given may contain that by then. They do if the fields write into the page's own record.
 */
export function watchPage(given: unknown): () => Promise<void> {
  const textBehind = () =>
    [...textsOnPage('#app, #app input, #app textarea'), ...textsIn(given)].join('\n').toLowerCase();
  const before = textBehind();
  return async () => {
    const fields = textsOnPage('.q-dialog input:not([type=password]), .q-dialog textarea, .q-dialog [contenteditable]');
    await wait(1000); // some dialogs put the record back after they have closed
    const now = textBehind();
    const isLeft = (text: string) => text.length > 2 && now.includes(text) && !before.includes(text);
    const left = fields.find((text) => isLeft(text.trim().toLowerCase()));
    const text = `"${left}" is still in the page's record. This dialog must edit a copy of it.`;
    if (left) alerts.push({ type: 'error', text });
  };
}
