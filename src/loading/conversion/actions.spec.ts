/*
 * Converts stored actions within a small experience and compares the results. Each case is put on
 * a button in the card template of a list, so that its addresses can lead to the generated item,
 * to elements of the scene or to a tracking contract. Expected values write elements as names in
 * braces, such as `{Title}`, and `fillIn` replaces these by means of the converted experience
 * before the comparison.
 */
import { convertElements, fillIn, findByName } from '../../testing/stored-experience';
import type { StoredAction } from './stored-experience';

/**
 * The last part is the element's name. One case appends `View/FontSize` to address a property of
 * it for the delay.
 */
const title = 'player://visuals/XP/Home/Layer/Title/';
/**
 * Serves both as the target of the "Send" case and as the data source of the list.
 */
const tracking = 'player://contracts/Data%20Tracking/';

/** Converts the action of a button that lies in a data template. */
async function convertAction(action: StoredAction) {
  const eventTrigger = { eventName: 'Tapped', actions: [action] };
  const button = { name: 'Button', visual: 'Button', attachments: [{ eventTrigger }] };
  const film = { name: 'Film', visual: 'Video' };
  const card = { name: 'Card', visual: 'Group', itemList: [button, film] };
  const dataSource = { contract: { uri: tracking } };
  const list = {
    name: 'List',
    visual: 'AssetGrid',
    dataSourceProvider: [{ dataSource, master: { assetTemplate: card } }],
  };
  const texts = ['Title', 'Name'].map((name) => ({ name, visual: 'Text' }));
  // The name has a space, which the address in `tracking` writes as `%20`.
  const contract = { domain: 'Dravik', name: 'Data Tracking' };
  const experience = await convertElements([...texts, list], {
    sharedContracts: [{ name: '', contract }],
  });
  const [trigger] = findByName(experience, 'Button').triggers ?? [];
  // The experience is returned too, because the expected addresses depend on it.
  return { converted: trigger.actions?.at(0), experience };
}

// Each row holds a title, the stored action and the expected one. In the first, a duration of 0
// turns the running count of 3 into 1 and adds `resetAtEnd: false`. In the navigation cases, the
// type "normal" gives `goToScene` and "previous" gives `goToPrevious`; the direction "Left"
// becomes "RightToLeft", and a missing one becomes "none". "Score" and "Place" keep their
// capitals, since tracked names are not rewritten.
it.each<[string, StoredAction, unknown]>([
  [
    'renames the action and its parameters',
    {
      name: 'SetFontSize',
      target: title,
      delay: 2.5,
      serviceValueParameter: [
        { paramName: 'Value', value: 20 },
        { paramName: 'DDuration', value: 0 },
        { paramName: 'NRunningCount', value: 3 },
      ],
    },
    {
      name: 'changeFontSize',
      target: 'player://experience/{Title}/',
      delay: 2.5,
      // What takes no time is done once.
      parameters: { size: 20, configuration: { duration: 0, runningCount: 1, resetAtEnd: false } },
    },
  ],
  [
    'takes values out of their records, or from converters and the trigger',
    {
      name: 'setFontStyle',
      target: title,
      delay: `${title}View/FontSize`,
      serviceValueParameter: [
        { paramName: 'bold', value: { type: 'boolean', defaultValue: false } },
        {
          paramName: 'italic',
          convertedValue: {
            converterName: 'Not',
            parameter: [
              { paramName: 'input', value: 'current://DomainComponent/IsNew' },
              { paramName: 'other', argumentName: 'ScreenX' },
            ],
          },
        },
      ],
      serviceArgumentParameter: [{ paramName: 'Underline', argumentName: 'Underline' }],
    },
    {
      name: 'changeFontStyle',
      target: 'player://experience/{Title}/',
      delay: 'player://experience/{Title}/fontSize',
      parameters: {
        isBold: false,
        isItalic: {
          type: 'binding',
          converter: 'not',
          parameters: { input: 'player://data/{Card}/IsNew', other: 'player://trigger/screenX' },
        },
        // The trigger may call its argument as it is stored, or as the action does.
        isUnderline: 'player://trigger/underline/isUnderline',
      },
    },
  ],
  [
    'navigates to a scene by its name',
    {
      name: 'Navigate',
      actionType: 'navigate',
      type: 'normal',
      serviceValueParameter: [{ paramName: 'target', value: 'player://visuals/XP/Home/' }],
      transition: { slideTransition: { duration: 1, direction: 'Left' } },
    },
    {
      name: 'goToScene',
      target: 'player://experience/{XP}/',
      parameters: {
        sceneName: 'player://experience/{Home}/name',
        transition: { name: 'Slide', duration: 1, direction: 'RightToLeft' },
      },
    },
  ],
  [
    'navigates in a direction',
    {
      name: 'Navigate',
      actionType: 'navigate',
      type: 'previous',
      transition: { wipeTransition: { duration: 1 } },
    },
    {
      name: 'goToPrevious',
      target: 'player://experience/{XP}/',
      parameters: { transition: { name: 'Wipe', duration: 1, direction: 'none' } },
    },
  ],
  [
    'acts on an element of the same generated item',
    { name: 'TurnLoopModeOn', target: 'current://View/Film/' },
    { name: 'turnOnLoop', target: 'player://template/{Card}/{Film}/', parameters: {} },
  ],
  [
    'acts on the generated item itself',
    { name: 'Hide', target: 'current://View/' },
    { name: 'hide', target: 'player://template/{Card}/{Card}/', parameters: {} },
  ],
  [
    'acts on an element that is called "Name"',
    { name: 'Hide', target: 'player://visuals/XP/Home/Layer/Name' },
    { name: 'hide', target: 'player://experience/{Name}/', parameters: {} },
  ],
  [
    'tells the opening of a collection itself from that of its items',
    { name: 'OpenItem', type: 'Container', target: 'player://visuals/XP/Home/Layer/List/' },
    { name: 'openItem', target: 'player://experience/{List}/', parameters: {} },
  ],
  [
    'gives each visual effect its parameter',
    {
      name: 'ChangeEffect',
      target: title,
      serviceValueParameter: [
        {
          paramName: 'RefEffects',
          effectsCollection: [
            { effectType: 'HueRotate', angle: '90' },
            { effectType: 'Blur', factor: 0, radius: '2.7' },
          ],
        },
        { paramName: 'DDuration', value: 1 },
      ],
    },
    {
      name: 'applyEffects',
      target: 'player://experience/{Title}/',
      parameters: { configuration: { duration: 1 }, hueRotation: 90, blur: 2 },
    },
  ],
  [
    'gathers tracked data under the names that the author gave',
    {
      name: 'Send',
      target: tracking,
      serviceValueParameter: [{ paramName: 'Score', value: 5 }],
      serviceArgumentParameter: [{ paramName: 'Place', argumentName: 'ScreenX' }],
    },
    {
      name: 'sendLogs',
      target: 'player://experience/{Data Tracking}/',
      parameters: { dataPoint: { Score: 5, Place: 'player://trigger/screenX' } },
    },
  ],
  [
    'leaves an action alone whose target is gone',
    { name: 'Hide', target: 'Gone' },
    { name: 'Hide', target: 'Gone' },
  ],
])('%s', async (_, stored, expected) => {
  const { converted, experience } = await convertAction(stored);
  // Holds for the last case as well: its target is not found, so the stored form comes back as it
  // was, with no braces to fill in.
  expect(converted).toEqual(fillIn(expected, experience));
});
