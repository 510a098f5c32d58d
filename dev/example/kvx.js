/*
 * Puts the scenes together into one presentation object and prints it as JSON. Home and the
 * exhibits become its spaces, a menu layer lies over the exhibits but is left out of Home, and a
 * trigger leads back home after a minute of inactivity. The object is built while the module
 * loads, so goHome and exhibits must be set before it, while the two functions at the end are
 * hoisted and can already be called.
 */
import { action, experienceName, goTo, on, reference, toProperties } from '../stored.js';
import { control, drawing, fonts } from './kit.js';
import { home } from './scenes/home.js';
import { jump } from './scenes/jump.js';
import { planets } from './scenes/planets.js';
import { stars } from './scenes/stars.js';

/** @import { StoredAction, StoredExperience, StoredTrigger } from '../../src/loading/conversion/stored-experience' */

const goHome = goTo('Home', { zoomOutTransition: { duration: 0.7 } });
/**
 * Both the spaces after Home and the scenes watched by the inactivity trigger come from this list,
 * so a scene added here gets both.
 */
const exhibits = [planets, jump, stars];

/** @type {StoredExperience} */
const presentation = {
  id: 'little-planetarium',
  name: experienceName,
  width: 1920,
  height: 1080,
  startUpSpaceName: 'Home',
  spaces: [{ ...home, excludedExperienceLayers: [{ layerRef: reference('Menu') }] }, ...exhibits],
  backgroundAsset: { uri: { value: { defaultValue: drawing('sky') } } },
  layers: [
    {
      name: 'Menu',
      visual: 'DefaultPinboard',
      layerType: 'experienceForeground',
      itemList: [
        menuButton('previous', 1568, turn('previous', 'Right')),
        menuButton('home', 1672, goHome),
        menuButton('next', 1776, turn('next', 'Left')),
      ],
    },
  ],
  properties: toProperties('Visual', { navigateWithKeyboardEnabled: true }),
  attachments: [
    {
      presentationInactivityTrigger: {
        timeoutInSeconds: 60,
        repeatTimer: true,
        typeList: /** @type {StoredTrigger['typeList']} */ ('nominal'),
        spaces: exhibits.map(({ name }) => ({ spaceRef: reference(name) })),
        actions: [goHome],
      },
    },
  ],
  resources: Object.values(fonts).map(({ family, weight, style, stretch }) => ({
    type: 'font',
    defaultValue: family,
    dependencies: [
      { URI: `player://data/fonts/${family}.woff2`, fontFaces: [{ weight, style, stretch }] },
    ],
  })),
};

// Standard output carries the result, so anything else logged there would spoil the JSON.
console.log(JSON.stringify({ presentation }, null, 2));

/**
 * @param {string} name
 * @param {number} x
 * @param {StoredAction} navigation
 */
function menuButton(name, x, navigation) {
  // The name also picks the drawings: "home" needs controls/home and controls/home-pressed.
  // Middles 104 apart and a width of 88 leave gaps of 16.
  return control('ImageButton', name, [x, 112, 88, 88], {
    properties: {
      releasedImage: drawing(`controls/${name}`),
      pressedImage: drawing(`controls/${name}-pressed`),
    },
    attachments: [on('Released', navigation)],
  });
}

/**
 * @param {'next' | 'previous'} type
 * @param {string} direction in which the scenes slide
 * @returns {StoredAction}
 */
function turn(type, direction) {
  const transition = { slideTransition: { duration: 0.7, direction } };
  return { ...action('Navigate'), actionType: 'navigate', type, transition };
}
