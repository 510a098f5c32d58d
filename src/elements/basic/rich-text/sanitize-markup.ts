import DOMPurify from 'dompurify';

/** The markup without what could run. Unlike the framework's sanitiser, this one keeps inline styles. */
export function sanitizeMarkup(markup: string): DocumentFragment {
  const content =
    DOMPurify.sanitize(markup, { RETURN_DOM_FRAGMENT: true }) ?? new DocumentFragment();
  // Else they would replace the player's page.
  for (const link of content.querySelectorAll('a, area, form')) {
    link.setAttribute('target', '_blank');
    link.setAttribute('rel', 'noopener noreferrer');
  }
  return content;
}
