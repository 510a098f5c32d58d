/*
 * Builds the data that the experience runs on: interface assets with their descriptors, shared
 * contracts, and the media and workbook behind them. `describeData` yields records that point to
 * files and sheets by name, and `createFiles` yields the bytes under such names, so a name changed
 * in one must change in the other. `contentBase` and `places` stand apart, since the cloud and the
 * REST service hand them out.
 */
import { readFileSync } from 'node:fs';
import { utils, write } from '@e965/xlsx';
import type { BaseContent } from '../../dev/cloud/base-publication';
import type { Files } from '../../dev/cloud/publication';
import { createPdf } from '../../dev/create-pdf';
import { writeGem } from '../../dev/gem-model';
import { buildPlugin } from '../../dev/plug-in/build';
import {
  excelAsset,
  externalAction,
  interfaceAsset,
  interfaceAssets,
  restAsset,
  sharedContract,
} from '../../dev/stored-interface-assets';
import { on } from '../support/stored';

export const contentBase = {
  id: 'B1',
  content: {
    components: { home: { properties: { title: 'text' }, values: { title: 'Open today' } } },
  } satisfies BaseContent,
};

/**
 * On a map centred at 0, 0 these longitudes put one pin on either side of the middle.
 */
export const places = [
  { name: 'Harbour', latitude: 0, longitude: -1 },
  { name: 'Tower', latitude: 1, longitude: 1 },
];

/**
 * Each name serves as the fill of a drawing, as its file name and as the name of its asset, so it
 * must be a colour that SVG knows.
 */
export const pictures = ['tomato', 'gold', 'teal', 'orchid'];

/**
 * The text lands in the variable "News", whose output each scene shows beside its headline.
 */
const keep = (text: string) => externalAction('setoutput', 'News', { value: text });

/** The interface assets, as members of the experience, and their descriptors. */
export function describeData(restAddress: string) {
  const descriptorPath = {
    defaultValue: 'player://data/InterfaceAssets/TicketMachine/TicketMachine.kvd',
  };
  // The second argument is the name by which the scenes address an asset. The inputs of "Two" and
  // "Three" begin unequal, so that a tap's action has to make them equal before the output turns
  // true.
  const { parts, files } = interfaceAssets(
    excelAsset('Films', 'Museum.xlsx', 'Films'),
    excelAsset('Guests', 'Museum.xlsx', 'Guests'),
    restAsset(
      'Places',
      { baseUrl: restAddress, path: 'places', response: { items: places } },
      { properties: { automaticRefresh: true, refreshTime: '00:00:01' } },
    ),
    interfaceAsset('Chronometer', 'Stopwatch'),
    interfaceAsset('Clock', 'Clock'),
    interfaceAsset('Comparison', 'Two', { properties: { inputA: 1, inputB: 2 } }),
    interfaceAsset('Comparison3', 'Three', { properties: { inputA: 1, inputB: 1, inputC: 2 } }),
    interfaceAsset('Countdown', 'Countdown'),
    interfaceAsset('MailService', 'Mail', { attachments: [on('MailSent', keep('Sent'))] }),
    interfaceAsset('Nexmosphere', 'Sensors', { properties: { PortNameOtherPlatforms: 'USB0' } }),
    interfaceAsset('RandomFromList', 'Lot'),
    interfaceAsset('RandomNumeric', 'Die', { properties: { minimum: 1, maximum: 6 } }),
    interfaceAsset('ShoppingList', 'Basket'),
    interfaceAsset('SimpleCounter', 'Counter'),
    interfaceAsset('TextConcat', 'Line', { properties: { inputB: 'world' } }),
    interfaceAsset('TextManipulation', 'Word', { properties: { text: 'sun' } }),
    interfaceAsset('TwitterFeed', 'Posts', { properties: { tag: '#moon' } }),
    interfaceAsset('Variable', 'News'),
    interfaceAsset('WhoAmI', 'Me'),
    interfaceAsset('Zorvanet', 'Relay', { attachments: [on('externalMsgReceived', keep('Rung'))] }),
    { record: { name: 'Tickets', externalAssetName: 'TicketMachine', descriptorPath } },
  );
  const sharedContracts = [
    sharedContract('HCMSBase', 'Base', { properties: { HCMSBaseId: contentBase.id } }),
    sharedContract('Dravik', 'Data Tracking', {
      properties: { enableSceneNavigationDataTracking: true },
    }),
  ];
  return { parts: { ...parts, sharedContracts }, files };
}

export async function createFiles(): Promise<Files> {
  const read = (name: string) =>
    readFileSync(new URL(`../../src/testing/media/${name}`, import.meta.url));
  const draw = (color: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="200"><path d="M0 0h300v200H0z" fill="${color}"/></svg>`;
  return {
    ...(await buildPlugin()),
    ...Object.fromEntries(pictures.map((color) => [`${color}.svg`, draw(color)])),
    'colours.mp4': read('colours.mp4'),
    'Film #2.mp4': read('colours.mp4'),
    'tone.mp3': read('tone.mp3'),
    'pages.pdf': createPdf(4),
    'Gem.glb': await writeGem(),
    'Museum.xlsx': createWorkbook(),
  };
}

function createWorkbook(): Uint8Array {
  const films = ['colours.mp4', 'Film #2.mp4', 'colours.mp4', 'Film #2.mp4'];
  // The first row of a sheet names the fields that a bound item reads, such as "File". Ada is the
  // one guest at the start, so the next to sign becomes row 2.
  const sheets = {
    Films: [['Title', 'File'], ...films.map((file, index) => [`Film ${index + 1}`, file])],
    Guests: [['Name'], ['Ada']],
  };
  const book = utils.book_new();
  for (const [name, rows] of Object.entries(sheets)) {
    utils.book_append_sheet(book, utils.aoa_to_sheet(rows), name);
  }
  return write(book, { type: 'buffer' });
}
