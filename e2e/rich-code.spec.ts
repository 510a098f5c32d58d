/*
 * Shows three experiences one after the other in the same page and tells by strings in the newly
 * loaded scripts which library each one brought. The order counts: a script is credited to the
 * first experience that needs it, so the plain text goes first and has to bring none of the marked
 * code.
 */
import { gzipSync } from 'node:zlib';
import { expect } from 'vitest';
import { it } from './support/player';
import { watchScripts } from './support/scripts';
import { asset, experience, scene, text } from './support/stored';
import { serveTiles } from './support/tiles';

/** Of web browser, HTML frame, map, webcam, 3D model and video service. */
const marks = [
  'X-frame Options',
  'KorvelIndication',
  'ol-viewport',
  'retrues',
  'KHR_draco',
  'infoDelivery',
];

it('loads the code of maps, 3D models and the like only where they are used, and not too much', async ({
  page,
  play,
}) => {
  await serveTiles(page);
  const readNewScripts = await watchScripts(page);
  /** Gives the scripts that no experience before it has needed. */
  const show = async (item: ReturnType<typeof asset>, shown: string) => {
    await play(experience([scene('Home', [item])]));
    await page.locator(shown).waitFor({ timeout: 90_000 });
    // Read after the wait above, since an asset that is on screen has already fetched the code it
    // needs.
    const added = await readNewScripts();
    // Each script is compressed by itself, so the size limits below are for sums of gzipped bytes.
    return {
      marks: marks.filter((mark) => added.some((code) => code.includes(mark))),
      size: added.reduce((sum, code) => sum + gzipSync(code).length, 0),
    };
  };

  expect((await show(text('Hello'), 'korvel-text')).marks).toEqual([]);
  const map = await show(
    asset('Map', 'Map', { properties: { mapboxToken: 'token' } }),
    'korvel-map canvas',
  );
  expect(map.marks).toEqual(['ol-viewport']);
  expect(map.size).toBeLessThan(100_000);
  const properties = { source: 'player://data/DefaultAssets/Default3DModel.glb' };
  const model = await show(
    asset('Html3DModel', 'Gem', { visual: 'Html3DModel', properties }),
    'model-viewer.loaded',
  );
  expect(model.marks).toEqual(['KHR_draco']);
  expect(model.size).toBeLessThan(330_000);
});
