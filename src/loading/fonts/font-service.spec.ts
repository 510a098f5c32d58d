/*
 * Checks which faces the font service registers, from which source, and what happens when a load
 * fails, stalls or is cut short. No font is fetched, as the stubbed load decides the outcome
 * itself. The tests send files through the service and then read its list, the page's fonts or the
 * console. Both outlive a test, so the fonts are unloaded after each.
 */
import type { FontFaceConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { Platform } from '../../core/platform/platform';
import { useDevice } from '../../testing/stand-ins/device';
import { TestClock } from '../../testing/test-clock';
import { FontService } from './font-service';

const regular = { style: 'normal', weight: '400', stretch: 'normal' };

beforeEach(() => {
  useDevice();
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.spyOn(FontFace.prototype, 'load').mockImplementation(async function (this: FontFace) {
    // The service lists a face just before loading it, so the last entry is the one being loaded.
    // A face with descriptors that the browser rejects has the status 'error' from the start.
    if (this.status === 'error' || FontService.fontFaces.at(-1)?.src.includes('damaged')) {
      throw new Error('No font');
    }
    return this;
  });
});

afterEach(() => {
  FontService.unloadAllFonts();
  vi.restoreAllMocks();
});

function load(files: Record<string, FontFaceConfiguration[] | undefined>) {
  const dependencies = Object.entries(files).map(([uri, fontFaces]) => ({ uri, fontFaces }));
  return FontService.loadFontFromNewJson({
    resources: [{ korvelId: 1, type: 'font', uri: 'My Font', dependencies }],
  });
}

const listSources = () => FontService.fontFaces.map(({ src }) => src);

// Family, style, weight and stretch make a twin, so neither 'twin.ttf' nor the later 'again.ttf'
// adds a source.
it('registers each face once, whatever its file is called', async () => {
  const wide = { ...regular, stretch: 'semiexpanded', familyName: 'Mine' };
  await load({ 'Mine (1).ttf': [regular, wide], 'twin.ttf': [regular] });
  await load({ 'again.ttf': [wide] });
  expect(listSources()).toEqual(['url(Mine%20%281%29.ttf)', 'url(Mine%20%281%29.ttf)']);
  expect(FontService.checkFont('My Font', 'normal', '400', 'semi-expanded')).toBe(true);
  expect(FontService.checkFont('My Font', 'italic', '400', 'normal')).toBe(false);
});

it('goes on after faces that cannot be loaded, and takes their twins', async () => {
  await load({
    'damaged.ttf': [regular],
    'faceless.ttf': undefined,
    'good.ttf': [{ weight: '700' }, regular],
  });
  expect(listSources()).toEqual(['url(damaged.ttf)', 'url(good.ttf)']);
  expect([...document.fonts].filter(({ family }) => family.includes('My Font'))).toHaveLength(1);
  // One error each for the damaged file, the file without faces and the bold face without stretch.
  expect(console.error).toHaveBeenCalledTimes(3);
});

it('lets an experience begin without a font whose server never answers', async () => {
  const clock = TestClock.install();
  vi.mocked(FontFace.prototype.load).mockReturnValue(new Promise(() => undefined));
  const loading = load({ 'silent.ttf': [regular] });
  await clock.advance(10_000);
  await loading;
});

// 450 becomes 500, as 4.5 rounds up to 5, and the face given as 500 is then its twin. 'bold' is no
// number and stays.
it('rounds weights on Tizen', async () => {
  useDevice(Platform.Tizen);
  await load({ 'a.ttf': ['450', '500', 'bold'].map((weight) => ({ ...regular, weight })) });
  expect(FontService.fontFaces.map(({ fontWeight }) => fontWeight)).toEqual(['500', 'bold']);
});

it('prefers an installed font in the page of a shared experience', async () => {
  EnvironmentService.applicationKind = 'embedded-experience';
  await load({ 'a.ttf': [{ ...regular, familyName: 'Mine' }] });
  expect(listSources()).toEqual(['local(Mine), url(a.ttf)']);
});

it('unloads all faces, also those that are still loading', async () => {
  await load({ 'a.ttf': [regular] });
  const bold = { ...regular, weight: '700' };
  const loading = load({ 'b.ttf': [bold], 'twin.ttf': [bold] });
  // By now the first bold face is listed and loading, and its twin waits for it. Neither may turn
  // up after this.
  FontService.unloadAllFonts();
  await loading;
  expect(FontService.fontFaces).toEqual([]);
  expect([...document.fonts].filter(({ family }) => family.includes('My Font'))).toEqual([]);
});
