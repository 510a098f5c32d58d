const words = /[A-Z]{2,}(?=[A-Z][a-z\d]|\b)|[A-Z]?[a-z]+\d*|[A-Z]|\d+/g;

/** The words of a name in lower case, joined by hyphens; digits stay with the word they follow. */
export function toKebabCase(name: string): string {
  return (name.match(words) ?? []).join('-').toLowerCase();
}
