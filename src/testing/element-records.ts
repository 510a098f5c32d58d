import type {
  ActionConfiguration,
  ConfigurationValues,
  ElementConfiguration,
  ExperienceConfiguration,
  ItemConfiguration,
  LayerConfiguration,
  SceneConfiguration,
  TriggerConfiguration,
} from '../core/element-json/records';

/*
 * Element JSON in a few lines. Elements are known by their names, which must therefore differ; the
 * experience is named "Experience".
 */

const identifiers = new Map<string, number>();
const screen = { width: 1920, height: 1080 };

function identifierOf(name: string): number {
  if (!identifiers.has(name)) {
    identifiers.set(name, 100_000 + identifiers.size);
  }
  return identifiers.get(name) as number;
}

/** The binding text of an element, or of one of its members. */
export function bindingTo(name: string, member = ''): string {
  return `player://experience/${identifierOf(name)}/${member}`;
}

/** An element that has a box. */
export function asset(
  type: string,
  name: string,
  rest: Partial<ElementConfiguration> = {},
): ElementConfiguration {
  return { type, name, korvelId: identifierOf(name), container: {}, ...rest };
}

export function layer(
  name: string,
  items: ItemConfiguration[] = [],
  rest: Partial<LayerConfiguration> = {},
): LayerConfiguration {
  return asset('Layer', name, { container: { ...screen }, items, ...rest });
}

/** A scene with one layer, "<name> layer", that holds the items. */
export function scene(
  name: string,
  items: ItemConfiguration[] = [],
  rest: Partial<SceneConfiguration> = {},
): SceneConfiguration {
  const layers = [layer(`${name} layer`, items)];
  return asset('Scene', name, { container: { ...screen }, items: layers, ...rest });
}

export function experience(
  scenes: SceneConfiguration[],
  rest: Partial<ExperienceConfiguration> = {},
): ExperienceConfiguration {
  return { ...asset('Experience', 'Experience', { container: { ...screen } }), scenes, ...rest };
}

export function on(trigger: string, ...actions: ActionConfiguration[]): TriggerConfiguration {
  return { trigger, actions };
}

/** The delay counts in seconds. */
export function call(
  target: string,
  name: string,
  parameters: ConfigurationValues = {},
  delay?: number,
): ActionConfiguration {
  return { name, target: bindingTo(target), parameters, delay };
}

/** The transition as authors configure it, such as `{ name: 'CrossFade', duration: 1 }`. */
export function goTo(sceneName: string, transition?: ConfigurationValues): ActionConfiguration {
  return call('Experience', 'goToScene', { sceneName: bindingTo(sceneName, 'name'), transition });
}
