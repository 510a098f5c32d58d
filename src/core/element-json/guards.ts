/*
 * Tells apart the shapes that experience JSON and the values inside it can take, and narrows their
 * types for the compiler. Each guard looks at a few telling members only, so a value that passes
 * may still lack others or hold them in another type.
 */
import { isPresent } from '../utils/is-present';
import type {
  BindingConfiguration,
  ConditionConfiguration,
  ConditionListConfiguration,
  ConvertedValueConfiguration,
  DataFeedConfiguration,
  ElementJson,
  FlatLayout,
  SceneFilesLayout,
} from './records';

const resourcePrefix = 'player://resources/';

function isRecord(value: unknown): value is Record<string, unknown> {
  // Arrays pass too; null needs its own test because its typeof is "object".
  return typeof value === 'object' && value !== null;
}

export function isFlatLayout(json: ElementJson): json is FlatLayout {
  return Array.isArray(json);
}

export function isSceneFilesLayout(json: ElementJson): json is SceneFilesLayout {
  // One key such as "Intro.json" is enough.
  return !Array.isArray(json) && Object.keys(json).some((key) => key.includes('.json'));
}

export function isDataFeedConfiguration(value: unknown): value is DataFeedConfiguration {
  return isRecord(value) && Object.hasOwn(value, 'dataSource');
}

export function isConditionConfiguration(value: unknown): value is ConditionConfiguration {
  // Tests for presence, not value, because an operand may be null.
  return (
    isRecord(value) && 'leftOperand' in value && 'rightOperand' in value && 'operator' in value
  );
}

export function isConditionListConfiguration(value: unknown): value is ConditionListConfiguration {
  return isRecord(value) && Array.isArray(value['conditions']) && 'operator' in value;
}

export function isBindingConfiguration(value: unknown): value is BindingConfiguration {
  // `EBindingType.Absolute` is 0, so a plain truthiness test would reject absolute bindings.
  return (
    isRecord(value) && isPresent(value['sourcePropertyPath']) && isPresent(value['bindingType'])
  );
}

export function isConvertedValueConfiguration(
  value: unknown,
): value is ConvertedValueConfiguration {
  return isRecord(value) && isRecord(value['parameters']) && isPresent(value['converter']);
}

/** Resource references look like binding texts, but name a file of the experience. */
export function isResourceReference(value: unknown): value is string {
  return typeof value === 'string' && value.startsWith(resourcePrefix);
}

export function isBindingText(value: unknown): value is string {
  return typeof value === 'string' && value.startsWith('player:') && !isResourceReference(value);
}
