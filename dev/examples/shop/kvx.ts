/*
 * Puts the shop together and prints it as JSON. The two scenes, the data sources and a layer in
 * front with the awning, name and clock become one object. Importing the scenes and the data
 * already builds them, so what remains is to combine and print.
 */
import type { StoredExperience } from '../../../src/loading/conversion/stored-experience';
import { experienceName } from '../../stored';
import { external } from '../../stored-interface-assets';
import { fontResources, picture } from '../blocks';
import { data } from './data';
import { colors, label, right, small, title } from './kit';
import { orders } from './scenes/orders';
import { shop } from './scenes/shop';

/**
 * startUpSpaceName must be the name of one of the scenes. The clock's labels rely on the 'Clock'
 * source that data declares.
 */
const presentation: StoredExperience = {
  id: 'little-grocer',
  name: experienceName,
  width: 1920,
  height: 1080,
  startUpSpaceName: 'Shop',
  spaces: [shop, orders],
  backgroundColor: colors.paper,
  layers: [
    {
      name: 'Front',
      visual: 'DefaultPinboard',
      layerType: 'experienceForeground',
      itemList: [
        picture('Awning', [960, 32, 1920, 64], 'awning'),
        label('Name', [480, 145, 800, 100], 'The Little Grocer', title(72)),
        label('Time', [1690, 130, 300, 56], external('Clock', 'shortTime'), {
          ...title(44),
          ...right,
        }),
        label('Day', [1690, 174, 300, 36], external('Clock', 'dayString'), { ...small, ...right }),
      ],
    },
  ],
  externalAssets: data.parts.externalAssets,
  resources: [...fontResources, ...data.parts.resources],
};

// Anything else written to standard output would spoil the JSON.
console.log(JSON.stringify({ presentation }, null, 2));
