import DOMPurify from 'dompurify';

const purifier = DOMPurify();
// Links open in a new tab, which has no access to the application.
purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.tagName !== 'A') return;
  element.setAttribute('target', '_blank');
  element.setAttribute('rel', 'noopener noreferrer');
});

/** Removes everything from stored markup that could run scripts, ask for input or change the look of the page. */
export const safeMarkup = (markup: string | null | undefined): string =>
  purifier.sanitize(markup ?? '', {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button'],
    FORBID_ATTR: ['style', 'class', 'id', 'name'],
  });
