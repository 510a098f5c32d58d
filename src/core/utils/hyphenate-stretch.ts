/** The authoring tool writes "semiexpanded" where style sheets need "semi-expanded". */
export function hyphenateStretch(stretch: string): string {
  return stretch.replace(/(ultra|extra|semi)(condensed|expanded)/g, '$1-$2');
}
