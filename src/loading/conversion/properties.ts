import { convertBoundValue, convertConvertedValue } from './bound-values';
import type { Conversion, NamedConfiguration } from './conversion';
import { convertPropertyName } from './property-names';
import type { StoredElement, StoredProperty } from './stored-experience';
import { isRecord, storeValue } from './stored-values';
import { getVisualEffects } from './visual-effects';

/** The model that stands in for a missing one is kept in a newer form. */
const defaultModels = {
  stored: 'player://data/DefaultAssets/DefaultHtml3DObject.obj',
  current: 'player://data/DefaultAssets/Default3DModel.glb',
};

/** Gives the element and its box their properties, under the player's names. */
export function addProperties(
  { properties, itemList }: StoredElement,
  element: NamedConfiguration,
  conversion: Conversion,
): void {
  if (!properties) {
    return;
  }
  const values = (element.properties ??= {});
  if (itemList) {
    values['isTapToOpenEnabled'] = false;
  }
  for (const property of [...properties, ...listEffects(properties)]) {
    const name = convertPropertyName(property.name, element);
    // Interface assets have no box.
    const place = property.type === 'Container' ? element.container : values;
    if (name !== '' && place) {
      const value = property.convertedValue
        ? convertConvertedValue(property.convertedValue, element, conversion)
        : convertBoundValue(readValue(property, element.type), element, conversion);
      storeValue(place, name, value);
    }
  }
}

/** Visual effects are stored together, and are properties of their own in element JSON. */
function listEffects(properties: readonly StoredProperty[]): StoredProperty[] {
  const list = (storedName: string, type: string) =>
    getVisualEffects(properties.find(({ name }) => name === storedName)).map(({ name, value }) => ({
      name,
      type,
      value,
    }));
  return [...list('effects', 'Container'), ...list('backgroundEffects', 'Visual')];
}

function readValue({ name, value, list }: StoredProperty, type: string): unknown {
  if (list) {
    return list;
  }
  const isFile =
    isRecord(value) &&
    (name === 'source' || value['type'] === 'uri' || value['type'] === 'generated');
  const plainValue = isFile ? value['defaultValue'] : value;
  return type === 'MeshModel' && plainValue === defaultModels.stored
    ? defaultModels.current
    : plainValue;
}
