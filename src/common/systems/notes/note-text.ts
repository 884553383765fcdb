const SIGNS: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** Escapes a text, so that it can be put into markup, even into an attribute. */
export const escapeMarkup = (text: string): string => text.replace(/[&<>"']/g, (sign) => SIGNS[sign]);

/** Like `escapeMarkup`, but keeps line breaks. */
export const toMarkup = (text: string): string => escapeMarkup(text).replaceAll('\n', '<br>');

/** The plain text of markup. */
export function toText(markup: string | null | undefined): string {
  const { body } = new DOMParser().parseFromString(markup ?? '', 'text/html');
  for (const end of body.querySelectorAll('br')) end.replaceWith('\n');
  return body.textContent ?? '';
}
