const SIGNS: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** Text that stands in markup, also in an attribute, and reads as it was typed. */
export const escapeMarkup = (text: string): string => text.replace(/[&<>"']/g, (sign) => SIGNS[sign]);

/** The same with its line breaks. */
export const toMarkup = (text: string): string => escapeMarkup(text).replaceAll('\n', '<br>');

/** What markup says. */
export function toText(markup: string | null | undefined): string {
  const { body } = new DOMParser().parseFromString(markup ?? '', 'text/html');
  for (const end of body.querySelectorAll('br')) end.replaceWith('\n');
  return body.textContent ?? '';
}
