/*
 * Checks the conversion of interface assets from stored experiences to the finished configuration.
 * Most tests let a spy on FetchService answer with one descriptor, run convertStored on a small
 * experience and compare the assets, triggers or resources. Identifiers are written out in many
 * expectations, so they also pin the order of conversion: a single asset gets 1 and the experience
 * 2.
 */
import { convertStored, fillIn, filesFolder } from '../../testing/stored-experience';
import { FetchService } from '../fetch/fetch-service';
import type { InterfaceAssetDescriptor, StoredExternalAsset } from './stored-experience';

/** Answers requests for descriptors; a text is given as it is. */
function answerWith(descriptor: InterfaceAssetDescriptor) {
  // Whatever the address, the answer is the same descriptor. A new Response is made for each call
  // because a body can be read just once.
  return vi
    .spyOn(FetchService, 'fetch')
    .mockImplementation(async () => new Response(JSON.stringify(descriptor)));
}

afterEach(() => {
  // Puts the real fetch back, so that no descriptor leaks into the next test.
  vi.restoreAllMocks();
});

/**
 * The space in the file name is there to show that the request encodes it.
 */
const descriptorPath = { defaultValue: 'player://data/My Data.kvd' };
/**
 * The action has no target, so the tests that use this attachment also show that it falls back to
 * the experience.
 */
const tapped = { eventTrigger: { eventName: 'RequestCompleted', actions: [{ name: 'Refresh' }] } };

it('describes the request of a REST asset', async () => {
  // The descriptor holds distractions on purpose: a resource without methods and a method Ping
  // that comes first but has no id. Days occurs twice, as a number in the query and, by its title,
  // as an integer in the body of the request schema.
  const fetch = answerWith({
    protocol: 'rest_xml',
    baseUrl: 'https://weather.test/api/',
    resources: {
      other: {},
      forecast: {
        methods: {
          Ping: { httpMethod: 'GET', path: 'ping' },
          GetForecast: {
            id: 'GetForecast',
            httpMethod: 'POST',
            path: 'forecast/{City}',
            parameters: {
              City: { type: 'string', location: 'path', default: 'Nantes' },
              Session: { type: 'string', location: 'cookie' },
              Days: { type: 'number', location: 'query' },
              heading: { type: 'number', location: 'query' },
            },
          },
        },
      },
    },
    schemas: {
      request: { properties: { d: { title: 'Days', type: 'integer', location: 'body' } } },
      ResponseType: {
        type: 'object',
        properties: { days: { type: 'array', items: { type: 'number', title: 'Degrees' } } },
      },
    },
  });
  // The three properties cover a name that takes the spelling of a parameter (city becomes City),
  // one that is renamed (automaticRefresh becomes isAutomaticRefresh) and one that stays. The
  // value of city refers to the experience, which is created after the asset.
  const { interfaceAssets } = await convertStored({
    externalAssets: [
      {
        name: 'Weather',
        externalAssetName: 'Weather',
        descriptorPath,
        properties: [
          { name: 'city', value: 'player://visuals/XP/Name' },
          { name: 'automaticRefresh', value: true },
          { name: 'heading', value: 90 },
        ],
        attachments: [tapped],
      },
    ],
  });
  // Comparing the full list of calls also proves that the descriptor is requested just once.
  expect(fetch.mock.calls.map(([url]) => url)).toEqual([
    `${filesFolder}/My%20Data.kvd?disable-sw=true`,
  ]);
  // The schema wins for Days, which becomes an integer at location 3, while heading stays in the
  // query at 1 and City in the path at 2. The location 'cookie' has no number and is kept as text.
  // The slash at the end of the host and the title in the response are dropped.
  expect(interfaceAssets).toEqual([
    {
      korvelId: 1,
      name: 'Weather',
      type: 'Rest',
      protocol: 0,
      configurationProtocol: 'rest_xml',
      methodName: 'getForecast',
      httpMethod: 'POST',
      host: 'https://weather.test/api',
      endpoint: 'forecast/{City}',
      parameters: [
        { name: 'City', type: 'string', location: 2, default: 'Nantes' },
        { name: 'Session', type: 'string', location: 'cookie' },
        { name: 'Days', type: 'integer', location: 3 },
        { name: 'heading', type: 'number', location: 1 },
      ],
      response: {
        type: 'object',
        properties: { days: { type: 'array', items: { type: 'number' } } },
      },
      properties: { City: 'player://experience/2/name', isAutomaticRefresh: true, heading: 90 },
      triggers: [
        {
          trigger: 'requestCompleted',
          actions: [{ name: 'refresh', target: 'player://experience/2/', parameters: {} }],
        },
      ],
    },
  ]);
});

// Each row gives the end of the test's title, what is added to descriptorPath and the expected
// file. The second row differs from the third in that its list of dependencies exists but is
// empty, which rules out the address in the descriptor.
it.each<[string, Partial<StoredExternalAsset['descriptorPath']>, string | undefined]>([
  [
    'the file that the descriptor names',
    {
      dependencies: ['Notes.txt', 'My%20Prices.xlsx'].map((name) => ({
        URI: `player://data/${name}`,
      })),
    },
    `${filesFolder}/My%20Prices.xlsx`,
  ],
  ['nothing when that is missing', { dependencies: [] }, ''],
  ['the address in the descriptor', {}, 'https://sheets.test/prices.xlsx'],
])('reads a spreadsheet from %s', async (_, path, excelFile) => {
  // The descriptor offers both a file name and an address in all rows, so the row alone decides
  // which is used. The name has a plain space, whereas the stored URI has %20.
  answerWith({
    protocol: 'excel',
    dependencies: ['My Prices.xlsx'],
    excelFile: 'https://sheets.test/prices.xlsx',
  });
  const { interfaceAssets } = await convertStored({
    externalAssets: [
      {
        name: 'Prices',
        externalAssetName: 'Sheet 1',
        descriptorPath: { ...descriptorPath, ...path },
      },
    ],
  });
  // The sheet is named by externalAssetName, and the file appears a second time as source.
  const properties = { sheetName: 'Sheet 1', source: excelFile };
  expect(interfaceAssets).toEqual([
    { korvelId: 1, name: 'Prices', type: 'Excel', protocol: 1, excelFile, properties },
  ]);
});

it('keeps the names that the columns of a spreadsheet have in actions', async () => {
  answerWith({ protocol: 'excel' });
  // One name that follows the usual change of case and one that is no identifier: RowIndex is
  // expected as rowIndex, 'No.' unchanged.
  const serviceValueParameter = ['RowIndex', 'No.'].map((paramName) => ({ paramName, value: 1 }));
  // The target names the asset; the expected action refers to it by its identifier, 1.
  const addRow = { name: 'AddRow', target: 'player://externals/Prices/', serviceValueParameter };
  const experience = await convertStored({
    externalAssets: [{ name: 'Prices', externalAssetName: 'Sheet 1', descriptorPath }],
    attachments: [{ presentationEventTrigger: { eventName: 'Tapped', actions: [addRow] } }],
  });
  expect(experience.triggers?.[0].actions).toEqual([
    { name: 'addRow', target: 'player://experience/1/', parameters: { rowIndex: 1, 'No.': 1 } },
  ]);
});

it('keeps the names of what a plug-in can do, although boxes can do it too', async () => {
  answerWith({ protocol: 'ts', name: 'window-frame' });
  // The name of the action is put in lower case at the start, but dWidth has to come out exactly
  // as stored, since the plug-in defines it.
  const resize = {
    name: 'Resize',
    target: 'player://externals/Frame/',
    serviceValueParameter: [{ paramName: 'dWidth', value: 300 }],
  };
  const { triggers, interfaceAssets } = await convertStored({
    externalAssets: [{ name: 'Frame', externalAssetName: 'Frame', descriptorPath }],
    attachments: [{ presentationEventTrigger: { eventName: 'Tapped', actions: [resize] } }],
  });
  expect(interfaceAssets).toHaveLength(1);
  expect(triggers?.[0].actions).toEqual([
    { name: 'resize', target: 'player://experience/1/', parameters: { dWidth: 300 } },
  ]);
});

it('adds the scripts of plug-ins to the resources', async () => {
  answerWith({ protocol: 'ts', name: 'barcode-reader' });
  // Has no descriptor, so its script must come from the list of built-in types.
  const speech = { externalAssetName: 'TextToSpeech' };
  const { interfaceAssets, resources } = await convertStored({
    resources: [{ type: 'uri', defaultValue: 'player://data/a.png' }],
    externalAssets: [
      { name: 'Voice 1', ...speech },
      {
        name: 'Reader',
        externalAssetName: 'Reader',
        descriptorPath,
        properties: [{ name: 'PortName', value: 'COM1' }],
      },
      { name: 'Voice 2', ...speech },
    ],
  });
  // Identifiers follow the stored order, although the assets take different routes. PortName keeps
  // its capital because names of plug-in properties aren't converted.
  expect(interfaceAssets).toEqual([
    { korvelId: 1, name: 'Voice 1', type: 'TextToSpeech', properties: {} },
    {
      korvelId: 2,
      name: 'Reader',
      type: 'barcode-reader',
      protocol: 3,
      properties: { PortName: 'COM1' },
    },
    { korvelId: 3, name: 'Voice 2', type: 'TextToSpeech', properties: {} },
  ]);
  // The script of the two voices is expected twice, since there is one entry for each asset.
  const scripts = ['text-to-speech', 'barcode-reader', 'text-to-speech'];
  // The first resource is the stored image, so the scripts are numbered from r-2 to r-4.
  expect(resources?.slice(1)).toEqual(
    scripts.map((name, index) => ({
      korvelId: `r-${index + 2}`,
      type: 'interface-asset',
      name,
      uri: `${filesFolder}/InterfaceAssets/${name}/${name}.js`,
    })),
  );
});

it('converts shared contracts', async () => {
  // Covers a contract with tracking settings, a content base and two that become ordinary
  // elements. An empty outer name has to be replaced by the one in the contract, as do the missing
  // properties and attachments of the last.
  const experience = await convertStored({
    sharedContracts: [
      {
        name: '',
        contract: {
          domain: 'Dravik',
          name: 'Data Tracking',
          properties: [
            { name: 'includeExperienceStartedAndStopped', value: false },
            { name: 'enableDataTracking', value: null },
            { name: 'other', value: 1 },
          ],
        },
      },
      {
        name: '',
        contract: {
          domain: 'HCMSBase',
          name: 'News',
          properties: [{ name: 'HCMSBaseId', value: 'b7' }],
          attachments: [tapped],
        },
      },
      { name: 'Relay', contract: { domain: 'Zorvanet', name: 'Relay' } },
      {
        name: '',
        contract: {
          domain: 'Zorvanet',
          name: 'Other relay',
          properties: [{ name: 'room', value: 'Hall' }],
          attachments: [tapped],
        },
      },
    ],
  });
  // The match is partial, so fields that aren't listed here don't fail the test.
  expect(experience.interfaceAssets).toMatchObject([
    {
      name: 'Data Tracking',
      type: 'Data Tracking',
      protocol: 3,
      properties: { enableExperienceStartedAndStoppedEvent: false },
    },
    {
      name: 'News',
      type: 'HCMSBase',
      protocol: 4,
      hcmsBaseId: 'b7',
      properties: { hcmsBaseId: 'b7' },
      triggers: [{ actions: [{ target: fillIn('player://experience/{XP}/', experience) }] }],
    },
    { name: 'Relay', type: 'Zorvane' },
    {
      name: 'Other relay',
      type: 'Zorvane',
      properties: { room: 'Hall' },
      triggers: [{ trigger: 'RequestCompleted' }],
    },
  ]);
  // Needs its own check because a partial match would overlook an extra property; a setting stored
  // as null must be left out, while false is kept.
  expect(experience.interfaceAssets?.[0].properties).not.toHaveProperty('enableDataTracking');
});
