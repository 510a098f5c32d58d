/*
 * Builds the record of one very large experience in memory, the same on each call, since all
 * values follow from indexes. `createLargeExperience` lists the files and has `createScene` fill
 * each scene with assets, whose triggers come from `createTrigger`. The parts refer to each other
 * by path, so the names in the records and those in the paths must stay in step. Bindings lead to
 * the neighboring asset and navigation to the next scene, both closing a ring, so no path leaves
 * the experience.
 */
import { EComparisonOperator } from '../../src/core/element-json/enumerations';
import type {
  StoredAttachment,
  StoredElement,
  StoredFile,
  StoredProperty,
} from '../../src/loading/conversion/stored-experience';

const scenes = 100;
/** With its layer, a grid, the grid's template and its text, a scene has 50 elements. */
const assetsPerScene = 46;

const boxProperties = 'X Y Heading Opacity IsVisible IsHitTestVisible MinWidth MinHeight MaxWidth';
const ownProperties = `BackgroundColor BorderColor BorderThickness IsShadowVisible BackgroundRadius
  DisplayFillBehavior TextHorizontalAlignment TextVerticalAlignment Bold Italic Underline LineWrap
  OverflowBehavior AdaptFontSize FontSize FontColor LineHeight MinFontSize`;

/**
 * 5,000 elements in 20 MB. None of it is ballast that the converter could skip: the size comes from
 * properties, bindings, files and triggers.
 */
export function createLargeExperience(): StoredFile {
  // One file per asset, numbered through all scenes. The alternate differs in its folder only:
  // "Photos/Photo 95.jpg" becomes "Small/Photo 95.jpg", as `replace` changes just the first match.
  const resources = list(scenes * assetsPerScene, (index) => ({
    type: 'uri',
    defaultValue: getPhoto(index),
    length: 480_000,
    width: 3840,
    height: 2160,
    alternates: [{ value: getPhoto(index).replace('Photos', 'Small'), width: 960, height: 540 }],
  }));
  // Runs against the order of `spaces`: the sequence begins with Scene 99 and ends with Scene 0.
  const spaceSequence = list(scenes, (scene) => ({ spaceRef: getScenePath(scenes - 1 - scene) }));
  return {
    presentation: {
      id: 'large',
      name: 'Large XP',
      width: 1920,
      height: 1080,
      resources,
      externalAssets: [{ name: 'Visits', externalAssetName: 'SimpleCounter' }],
      spaces: list(scenes, createScene),
      sequences: { spaceSequence },
    },
  };
}

function createScene(scene: number): StoredElement {
  const properties = [{ name: 'Text', type: 'Visual', value: 'current://DomainComponent/Title' }];
  const assetTemplate = {
    name: 'Card',
    visual: 'DefaultGroup',
    itemList: [{ name: 'Title', visual: 'DefaultText', properties }],
  };
  // "Visits" has to be the name given under `externalAssets`.
  const dataSource = { contract: { uri: 'player://externals/Visits/Count' } };
  const itemList = [
    ...list(assetsPerScene, (asset) => createAsset(scene, asset)),
    {
      name: 'Grid',
      visual: 'DefaultAssetGrid',
      dataSourceProvider: [{ dataSource, master: { assetTemplate } }],
    },
  ];
  return {
    name: `Scene ${scene}`,
    layers: [{ name: 'Layer', visual: 'DefaultPinboard', itemList }],
  };
}

function createAsset(scene: number, asset: number): StoredElement {
  // The last asset, 45, gets asset 0 as its neighbor. The path ends with a slash because the
  // callers append the member to it.
  const neighbor = `${getScenePath(scene)}Layer/Asset%20${(asset + 1) % assetsPerScene}/`;
  // Values are plain numbers whatever the property: asset 3 has X 3, Y 4 and Heading 5. Splitting
  // at any white space matters, since one of the lists runs over several lines.
  const plain = (names: string, type: string): StoredProperty[] =>
    names.split(/\s+/).map((name, index) => ({ name, type, value: asset + index }));
  // The same numbering as in the list of resources: asset 3 of scene 2 shows photo 2 × 46 + 3 =
  // 95.
  const photo = { type: 'uri', defaultValue: getPhoto(scene * assetsPerScene + asset) };
  const parameter = [{ paramName: 'input', value: 'player://externals/Visits/Count' }];
  return {
    name: `Asset ${asset}`,
    visual: asset % 2 ? 'DefaultText' : 'DefaultImage',
    index: assetsPerScene - asset,
    width: 400,
    height: 300,
    properties: [
      ...plain(boxProperties, 'Container'),
      ...plain(ownProperties, 'Visual'),
      { name: 'source', type: 'Visual', value: photo },
      { name: 'MaxHeight', type: 'Container', value: `${neighbor}Container/Height` },
      { name: 'Text', type: 'Visual', convertedValue: { converterName: 'EvalBC', parameter } },
      { name: 'effects', type: 'Container', value: `${neighbor}View/Effects` },
    ],
    attachments: ['Tapped', 'Manipulated', 'DoubleTapped'].map((eventName) =>
      createTrigger(eventName, neighbor, getScenePath((scene + 1) % scenes)),
    ),
  };
}

/**
 * With three triggers on each of 4,600 assets, this is called 13,800 times and makes 27,600
 * actions. The condition compares a bound value with an argument of the event, so both kinds of
 * operand occur.
 */
function createTrigger(eventName: string, target: string, scene: string): StoredAttachment {
  const conditions = {
    operator: EComparisonOperator.LessThan,
    leftOperand: { valueParameter: { value: `${target}Container/X` } },
    rightOperand: { argumentParameter: { argumentName: 'ScreenX' } },
  };
  const actions = [
    {
      name: 'AnimatedMoveTo',
      target,
      serviceValueParameter: ['DX', 'DY', 'DDuration'].map((paramName) => ({
        paramName,
        value: 1,
      })),
    },
    {
      name: 'Navigate',
      actionType: 'navigate',
      type: 'normal',
      serviceValueParameter: [{ paramName: 'Target', value: scene }],
      transition: { slideTransition: { duration: 1, direction: 'Left' } },
    },
  ];
  return { eventTrigger: { eventName, conditions, actions } };
}

function getScenePath(scene: number): string {
  // Holds the names of the presentation and the scene with their spaces encoded, while the records
  // themselves have plain spaces.
  return `player://visuals/Large%20XP/Scene%20${scene}/`;
}

function getPhoto(index: number): string {
  return `player://data/Photos/Photo ${index}.jpg`;
}

function list<Item>(length: number, create: (index: number) => Item): Item[] {
  return Array.from({ length }, (_, index) => create(index));
}
