/*
 * Describes the whole planetarium as one object and writes it to standard output as JSON. The
 * scenes arrive ready made from their modules; what is added here is what they share: the sky
 * behind them, the menu, the fonts and the way back home after 60 idle seconds. Scenes are
 * referred to by name, so the start space and goHome depend on the home scene being called "Home".
 */
import type {
  StoredAction,
  StoredExperience,
  StoredTrigger,
} from '../../../src/loading/conversion/stored-experience';
import { action, experienceName, goTo, on, reference, toProperties } from '../../stored';
import { control, drawing, fontResources } from '../blocks';
import { home } from './scenes/home';
import { jump } from './scenes/jump';
import { moon } from './scenes/moon';
import { planets } from './scenes/planets';
import { postcards } from './scenes/postcards';
import { rocket } from './scenes/rocket';
import { stars } from './scenes/stars';

const goHome = goTo('Home', { zoomOutTransition: { duration: 0.7 } });
/**
 * Their order is the order of the spaces after Home. The inactivity trigger maps over the same
 * list, which leaves Home out of it.
 */
const exhibits = [planets, jump, stars, postcards, moon, rocket];

const presentation: StoredExperience = {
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
        typeList: 'nominal' as StoredTrigger['typeList'],
        spaces: exhibits.map(({ name }) => ({ spaceRef: reference(name) })),
        actions: [goHome],
      },
    },
  ],
  resources: fontResources,
};

console.log(JSON.stringify({ presentation }, null, 2));

/**
 * A function declaration, because the presentation above calls it before this point is reached; a
 * const arrow function would throw there.
 */
function menuButton(name: string, x: number, navigation: StoredAction) {
  return control('ImageButton', name, [x, 112, 88, 88], {
    properties: {
      releasedImage: drawing(`controls/${name}`),
      pressedImage: drawing(`controls/${name}-pressed`),
    },
    attachments: [on('Released', navigation)],
  });
}

/** @param direction in which the scenes slide */
function turn(type: 'next' | 'previous', direction: string): StoredAction {
  // The direction is that of the movement, not of the order: "next" is paired with "Left", so the
  // new scene comes in from the right.
  const transition = { slideTransition: { duration: 0.7, direction } };
  return { ...action('Navigate'), actionType: 'navigate', type, transition };
}
