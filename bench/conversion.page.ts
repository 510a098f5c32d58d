/*
 * Times the conversion of a large stored experience against plain JSON parsing of the same text.
 * Afterwards one more conversion is checked: it has to give as many elements as the text holds,
 * and no binding text in the stored form.
 */
import { OldKVXConverterService } from '../src/loading/conversion/old-kvx-converter-service';
import type { StoredFile } from '../src/loading/conversion/stored-experience';
import { checkCount, compare, time } from './support/compare';
import { createLargeExperience } from './support/large-experience.page';

const text = JSON.stringify(createLargeExperience());
const settings = { folder: 'https://files.test/large/Files' };
const parse = () => JSON.parse(text) as StoredFile;
/**
 * A global match gives null when nothing is found, which counts as 0.
 */
const count = (json: string, pattern: RegExp) => json.match(pattern)?.length ?? 0;

const elements = count(text, /"visual"/g);

await compare({
  title: `A stored experience of ${(text.length / 1e6).toFixed(1)} MB with ${elements} elements`,
  aim: 'at most 10 × parsing',
  runs: 11,
  // The player converts with code that has not run before: the slowest run shows what that takes.
  warmUps: 0,
  contenders: {
    converting() {
      // Parsed outside the timed call, and anew for each run, so that no run gets an object that
      // an earlier conversion has had in hand.
      const file = parse();
      return time(() => OldKVXConverterService.convertExperience(file, settings));
    },
    parsing: () => time(parse),
  },
});

const result = JSON.stringify(await OldKVXConverterService.convertExperience(parse(), settings));
checkCount('elements', count(result, /"type":"(Layer|Group|Text|Image|AssetGrid)"/g), elements);
checkCount('stored binding texts', count(result, /"(current:|player:\/\/(visuals|externals))/g), 0);
