/*
 * Assembles the stored experience and its files from the cells of each scene and the interface
 * assets. The places of headline and news are shared with the visitor, who taps the one and reads
 * the other by coordinates, so they must be the same in every scene.
 */
import { external } from '../../dev/stored-interface-assets';
import { experience, goTo, on, scene, text } from '../support/stored';
import { fillCells } from './cells';
import { createFiles, describeData } from './data';
import { scenes } from './scenes';

export const headlinePlace = { x: 320, y: 30 };
export const newsPlace = { x: 960, y: 30 };

/** A tap on a scene's headline, or any key, leads to the next scene. */
export async function createEverything(restAddress: string, id = 'everything') {
  const names = Object.keys(scenes);
  const spaces = Object.entries(scenes).map(([name, cells], index) => {
    // The last scene leads back to the first: with six scenes, index 5 gives (5 + 1) % 6 = 0, the
    // hall.
    const next = goTo(names[(index + 1) % names.length]);
    const line = { container: 'Static', height: 50 };
    const items = [
      text(`Scene ${name}`, { ...line, box: headlinePlace, attachments: [on('Tapped', next)] }),
      text('News', { ...line, box: newsPlace, properties: { text: external('News', 'output') } }),
      ...fillCells(cells),
    ];
    return scene(name, items, { attachments: [on('KeyPressed', next)] });
  });
  const { parts, files } = describeData(restAddress);
  return {
    stored: experience(spaces, { ...parts, id }),
    files: { ...files, ...(await createFiles()) },
  };
}
