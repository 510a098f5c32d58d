import type { StyleConfiguration } from '../../core/element-json/records';
import type { ObservableArray } from '../../core/observation/observable-array';
import type { KorvelElement } from './korvel-element';

/** What those who build and search the element tree use of its root. */
export interface ExperienceElement extends KorvelElement {
  scenes: KorvelElement[];
  backgroundLayers: KorvelElement[];
  foregroundLayers: KorvelElement[];
  interfaceAssets: ObservableArray<KorvelElement>;
  currentScene?: KorvelElement | null;
  lastModificationDate?: Date;
  style?: StyleConfiguration;
  internalExperienceId: string;
  internalCreatorId: string;
  /** Called once, when scenes, layers and interface assets are in place. */
  initializeChildren(): void;
}
