/*
 * Maps the type names of elements to dynamic imports and runs the import for a requested type. The
 * modules matter for what they register while they load; the module objects themselves are
 * dropped, and the caller learns only whether the type is listed. Each entry wraps its import in a
 * function, so building the table loads nothing. The paths are literals, which lets a bundler
 * split the code by type. Module loading is cached by the platform, so asking again for a loaded
 * type does not run its code a second time.
 */
import { Service } from '../core/declaration/service-registry';

/** Loading a view's module registers its model and itself. One line a type, by the name in element JSON. */
export const modulesByType = new Map<string, () => Promise<unknown>>([
  ['AssetFlow', () => import('./collections/asset-flow/asset-flow-component')],
  ['AssetGrid', () => import('./collections/asset-grid/asset-grid-component')],
  ['Audio', () => import('./basic/audio/audio-component')],
  ['Book', () => import('./basic/book/book-component')],
  ['Button', () => import('./basic/button/button-component')],
  ['Carousel', () => import('./collections/carousel/carousel-component')],
  ['Document', () => import('./basic/document/document-component')],
  ['Ellipse', () => import('./basic/ellipse/ellipse-component')],
  ['Excel', () => import('../interface-assets/excel/excel-asset')],
  ['HTML5Greybox', () => import('./rich/html-frame/html-frame-component')],
  ['Image', () => import('./basic/image/image-component')],
  ['ImageButton', () => import('./basic/image-button/image-button-component')],
  ['ImageToggleButton', () => import('./basic/image-toggle-button/image-toggle-button-component')],
  ['Ken Burns Effect', () => import('./collections/ken-burns/ken-burns-component')],
  ['Linear Gauge', () => import('./basic/linear-gauge/linear-gauge-component')],
  ['Map', () => import('./rich/map/map-component')],
  ['MeshModel', () => import('./rich/mesh-model/mesh-model-component')],
  ['Rectangle', () => import('./basic/rectangle/rectangle-component')],
  ['RichText', () => import('./basic/rich-text/rich-text-component')],
  ['ScrollableGroupCollection', () => import('./collections/scroll/scroll-component')],
  ['Swap', () => import('./collections/swap/swap-component')],
  ['Text', () => import('./basic/text/text-component')],
  ['TextInput', () => import('./basic/text-input/text-input-component')],
  ['ToggleButton', () => import('./basic/toggle-button/toggle-button-component')],
  ['Video', () => import('./basic/video/video-component')],
  ['VirtualKeyboard', () => import('../keyboard/virtual-keyboard-component')],
  ['Webcam', () => import('./rich/webcam/webcam-component')],
  ['WebBrowser', () => import('./rich/web-browser/web-browser-component')],
  ['YouTube', () => import('./rich/youtube/youtube-component')],

  // Interface assets have a model only.
  ['Chronometer', () => import('../interface-assets/chronometer/chronometer')],
  ['Clock', () => import('../interface-assets/clock/clock')],
  ['Countdown', () => import('../interface-assets/countdown/countdown')],
  ['Nexmosphere', () => import('../interface-assets/nexmosphere/nexmosphere')],
  ['Data Tracking', () => import('../interface-assets/data-tracking/data-tracking')],
  ['HCMSBase', () => import('../interface-assets/hcms/hcms-protocol')],
  ['MailService', () => import('../interface-assets/mail-service/mail-service')],
  ['RandomFromList', () => import('../interface-assets/random-from-list/random-from-list')],
  [
    'RandomNumberGenerator',
    () => import('../interface-assets/random-number-generator/random-number-generator'),
  ],
  ['Rest', () => import('../interface-assets/rest/rest-asset')],
  ['ShoppingList', () => import('../interface-assets/shopping-list/shopping-list')],
  ['SimpleCounter', () => import('../interface-assets/simple-counter/simple-counter')],
  ['TwitterFeed', () => import('../interface-assets/twitter-feed/twitter-feed')],
  ['WhoAmI', () => import('../interface-assets/who-am-i/who-am-i')],
  ['TextConcatenation', () => import('../interface-assets/text-concatenation/text-concatenation')],
  ['TextManipulation', () => import('../interface-assets/text-manipulation/text-manipulation')],
  [
    'ThreeValueComparison',
    () => import('../interface-assets/three-value-comparison/three-value-comparison'),
  ],
  [
    'TwoValueComparison',
    () => import('../interface-assets/two-value-comparison/two-value-comparison'),
  ],
  ['Zorvane', () => import('../interface-assets/zorvane/zorvane-client')],
]);

/** Loads the code of a type only when an experience uses it. */
@Service({ name: 'ComponentResolverService' })
export class ComponentResolverService {
  /** Whether the player has such a type. */
  static async importComponentForType(type: string): Promise<boolean> {
    // The name must match to the letter, with case and spaces: 'Linear Gauge' and 'LinearGauge'
    // are different keys, and only the first is listed.
    const load = modulesByType.get(type);
    // Waiting here means that the module has run, and its registrations with it, before the caller
    // gets an answer. For an unlisted type the optional call gives undefined and nothing is
    // loaded. A failing import is not caught: the promise rejects, so a caller can tell a load
    // that failed from a type that is unknown.
    await load?.();
    // Depends on the table alone, not on what the module exported. 'RichText' gives true once its
    // code is loaded, while 'Experience' gives false without any loading.
    return load !== undefined;
  }
}
