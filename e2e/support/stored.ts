import { asset as storedAsset, experienceName, type AssetParts } from '../../dev/stored';
import type {
  StoredElement,
  StoredExperience,
  StoredFile,
} from '../../src/loading/conversion/stored-experience';

// Experiences in the stored format, from a few lines.

export { action, goTo, on } from '../../dev/stored';

/** "XP" is as large as the page of a test, so that its pixels are the page's. It starts with its first scene. */
export function experience(
  spaces: StoredElement[],
  parts: Partial<StoredExperience> = {},
): StoredFile {
  const startUpSpaceName = spaces[0]?.name;
  return {
    presentation: {
      id: 'xp',
      name: experienceName,
      width: 1280,
      height: 720,
      startUpSpaceName,
      spaces,
      ...parts,
    },
  };
}

/** A white scene whose items lie on one layer, "Layer". */
export function scene(
  name: string,
  itemList: StoredElement[],
  parts: Partial<StoredElement> = {},
): StoredElement {
  const layers = [{ name: 'Layer', visual: 'DefaultPinboard', itemList }];
  return { name, backgroundColor: '#ffffff', layers, ...parts };
}

/** An asset of 400 by 100 pixels in the middle of the page, unless its parts say otherwise. */
export function asset(type: string, name: string, parts: AssetParts = {}): StoredElement {
  const box = { x: 640, y: 360, ...parts.box };
  return storedAsset(type, name, { width: 400, height: 100, ...parts, box });
}

/** A text that shows its name. */
export function text(name: string, parts: AssetParts = {}): StoredElement {
  return asset('Text', name, { ...parts, properties: { text: name, ...parts.properties } });
}
