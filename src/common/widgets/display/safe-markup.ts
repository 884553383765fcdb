import DOMPurify from 'dompurify';

const purifier = DOMPurify();
// A link leads away from the application, which stays open and out of reach.
purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.tagName !== 'A') return;
  element.setAttribute('target', '_blank');
  element.setAttribute('rel', 'noopener noreferrer');
});

/** Stored markup without all that could run, ask for input or take the look of the page. */
export const safeMarkup = (markup: string | null | undefined): string =>
  purifier.sanitize(markup ?? '', {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button'],
    FORBID_ATTR: ['style', 'class', 'id', 'name'],
  });
