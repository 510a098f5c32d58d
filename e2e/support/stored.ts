import type {
  StoredAction,
  StoredAttachment,
  StoredElement,
  StoredExperience,
  StoredFile,
} from '../../src/loading/conversion/stored-experience';

// Experiences in the stored format, from a few lines.

type Values = Record<string, unknown>;

/** "XP" is as large as the page of a test, so that its pixels are the page's. It starts with its first scene. */
export function experience(
  spaces: StoredElement[],
  parts: Partial<StoredExperience> = {},
): StoredFile {
  const startUpSpaceName = spaces[0]?.name;
  return {
    presentation: {
      id: 'xp',
      name: 'XP',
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

interface AssetParts extends Omit<Partial<StoredElement>, 'properties'> {
  /** Values of the box; `x` and `y` are its middle. */
  box?: Values;
  properties?: Values;
}

/** An asset or collection of the type that the authoring tool calls "Default<type>". */
export function asset(
  type: string,
  name: string,
  { box, properties, ...parts }: AssetParts = {},
): StoredElement {
  const list = (kind: string, values: Values = {}) =>
    Object.entries(values).map(([member, value]) => ({ name: member, type: kind, value }));
  return {
    name,
    visual: `Default${type}`,
    width: 400,
    height: 100,
    properties: [...list('Container', { x: 640, y: 360, ...box }), ...list('Visual', properties)],
    ...parts,
  };
}

/** A text that shows its name. */
export function text(name: string, parts: AssetParts = {}): StoredElement {
  return asset('Text', name, { ...parts, properties: { text: name, ...parts.properties } });
}

export function on(eventName: string, ...actions: StoredAction[]): StoredAttachment {
  return { eventTrigger: { eventName, actions } };
}

/** The target is a path below the experience, such as "Home/Layer/Title"; without one, the experience acts. */
export function action(name: string, target?: string, parameters: Values = {}): StoredAction {
  return {
    name,
    target: target && `player://visuals/XP/${target}/`,
    serviceValueParameter: Object.entries(parameters).map(([paramName, value]) => ({
      paramName,
      value,
    })),
  };
}

export function goTo(sceneName: string, transition?: StoredAction['transition']): StoredAction {
  const parameters = { target: `player://visuals/XP/${sceneName}/` };
  return { ...action('Navigate', undefined, parameters), actionType: 'navigate', transition };
}
