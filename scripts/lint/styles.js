/*
 * Searches the style sheets and the styles inside TypeScript files under src for CSS that an old
 * engine ignores. Each match becomes one sentence with its file, line and replacement.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { projectFolder } from '../tools.js';

/** What the oldest engine of `.browserslistrc` ignores and the build doesn't translate. */
const unknownStyles = [
  { pattern: /\binset:[^;]*(auto|var\()/g, instead: 'top, right, bottom and left' },
  { pattern: /\b(margin|padding|inset)-(inline|block):/g, instead: 'the names of the sides' },
  { pattern: /(?<=[;{]\s*)(translate|rotate|scale):/g, instead: '"transform"' },
  { pattern: /\b(justify|align)-[a-z]+: (start|end)\b/g, instead: '"flex-start" and "flex-end"' },
  { pattern: /(?<!hidden;\s*)\boverflow: clip/g, instead: '"overflow: hidden" before it' },
  { pattern: /:not\([^()]*,/g, instead: 'one ":not()" for each' },
  // That engine doesn't know marks of the focus either, and draws its own.
  { pattern: /:(is|where)\([^{]*\{/g, instead: 'each selector', isAllowed: /:focus-visible/ },
];

/** @returns {string[]} */
export function findUnknownStyles() {
  const folder = join(projectFolder, 'src');
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  return files.flatMap((file) => {
    if (!/\.(css|scss|ts)$/.test(file)) return [];
    const text = readFileSync(join(folder, file), 'utf8');
    // In TypeScript only the first such template is read, up to the next backtick. A style sheet
    // gets the shape of a match at index 0, so that the code below treats both alike.
    const styles = file.endsWith('.ts') ? /\bstyles: `[^`]*`/.exec(text) : { 0: text, index: 0 };
    if (!styles) return [];
    return unknownStyles.flatMap(({ pattern, instead, isAllowed }) =>
      [...styles[0].matchAll(pattern)]
        .filter(([found]) => !isAllowed?.test(found))
        .map(({ 0: found, index }) => {
          const line = text.slice(0, styles.index + index).split('\n').length;
          return `src/${file}:${line}: older displays ignore "${found.split('\n', 1)[0]}". Write ${instead}.`;
        }),
    );
  });
}
