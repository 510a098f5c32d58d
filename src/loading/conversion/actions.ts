import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import type { ActionConfiguration, ConfigurationValues } from '../../core/element-json/records';
import { decodeText } from '../../core/utils/decode-text';
import { isPresent } from '../../core/utils/is-present';
import { StringUtils } from '../../core/utils/string-utils';
import {
  convertBinding,
  convertBoundValue,
  convertConvertedValue,
  type Reference,
} from './bindings';
import type { Conversion, NamedConfiguration } from './conversion';
import type { StoredAction, StoredParameter } from './stored-experience';
import { isRecord } from './stored-values';
import { getVisualEffects } from './visual-effects';

interface ActionParameter {
  paramName: string;
  value?: unknown;
  argumentName?: string;
}

const dataTrackingType = 'Data Tracking';

const transitionNames = new Map([
  ['crossFadeTransition', 'CrossFade'],
  ['blackFadeTransition', 'BlackFade'],
  ['circularTransition', 'Circular'],
  ['slideTransition', 'Slide'],
  ['zoomInTransition', 'ZoomIn'],
  ['zoomOutTransition', 'ZoomOut'],
  ['wipeTransition', 'Wipe'],
]);

const transitionDirections = new Map([
  ['UpToDown', 'TopToBottom'],
  ['DownToUp', 'BottomToTop'],
  ['Left', 'RightToLeft'],
  ['Right', 'LeftToRight'],
  ['Top', 'BottomToTop'],
  ['Bottom', 'TopToBottom'],
]);

/** An action whose target doesn't exist keeps its stored form, and does nothing. */
export function convertAction(
  stored: StoredAction,
  holder: NamedConfiguration,
  conversion: Conversion,
): ActionConfiguration {
  const target = findTarget(stored.target, holder, conversion);
  if (!target?.source) {
    return stored as ActionConfiguration;
  }
  const { type } = target.source;
  const name = getActionName(stored);
  const action: ActionConfiguration & { parameters: ConfigurationValues } = {
    name,
    target: target.text,
    parameters: {},
  };
  if (isPresent(stored.delay)) {
    action.delay = convertBoundValue(stored.delay, holder, conversion);
  }
  // The dictionaries know the actions by their names in lower case.
  PTADictionaryService.convertAction(
    action,
    { name, type: stored.type },
    type,
    convertParameters(stored, name, type, holder, conversion),
  );
  completeAnimation(action.parameters['configuration']);
  if (type === dataTrackingType && name === 'send') {
    action.parameters = { dataPoint: action.parameters };
  }
  return action;
}

function findTarget(
  text: string | undefined,
  holder: NamedConfiguration,
  conversion: Conversion,
): Reference | undefined {
  if (!text) {
    const { experience } = conversion;
    return { text: `player://experience/${experience.korvelId}/`, source: experience };
  }
  const target = convertBinding(text, holder, conversion, true);
  if (target) {
    return target;
  }
  const source = conversion.findElement(decodeText(text, decodeURI).replace(/\/$/, ''));
  return source && { text: `player://experience/${source.korvelId}/`, source };
}

function getActionName({ name, actionType, type }: StoredAction): string {
  if (actionType === 'navigate') {
    return !type || type === 'normal'
      ? 'goToScene'
      : `goTo${StringUtils.toUpperCaseFirstChar(type)}`;
  }
  return StringUtils.toLowerCaseFirstChar(name);
}

function convertParameters(
  stored: StoredAction,
  actionName: string,
  type: string,
  holder: NamedConfiguration,
  conversion: Conversion,
): ActionParameter[] {
  const { serviceValueParameter, serviceArgumentParameter, transition } = stored;
  const valueParameters = serviceValueParameter ?? [];
  const getName = ({ paramName }: StoredParameter) =>
    isNamedByAuthor(paramName, actionName, type)
      ? paramName
      : StringUtils.toLowerCaseFirstChar(paramName);
  const convert = (value: unknown) => convertBoundValue(value, holder, conversion);

  const effects = valueParameters.find((parameter) =>
    ['refEffects', 'refBackgroundEffects'].includes(getName(parameter)),
  );
  const parameters: ActionParameter[] = valueParameters
    .filter((parameter) => parameter !== effects)
    .map((parameter) => ({
      paramName: getName(parameter),
      value: parameter.convertedValue
        ? convertConvertedValue(parameter.convertedValue, holder, conversion)
        : convert(getPlainValue(parameter.value)),
    }));
  for (const { name, value } of getVisualEffects(effects)) {
    parameters.push({ paramName: name, value: convert(value) });
  }
  for (const parameter of serviceArgumentParameter ?? []) {
    const argumentName = StringUtils.toLowerCaseFirstChar(parameter.argumentName);
    parameters.push({ paramName: getName(parameter), argumentName: argumentName ?? undefined });
  }
  const [kind] = Object.keys(transition ?? {});
  if (transition && kind) {
    const { duration, direction } = transition[kind];
    parameters.push({
      paramName: 'transition',
      value: {
        name: transitionNames.get(kind) ?? kind,
        duration: convert(duration),
        direction: direction ? (transitionDirections.get(direction) ?? direction) : 'none',
      },
    });
  }
  return parameters;
}

/** Names of columns and of tracked data are the author's own. */
function isNamedByAuthor(parameterName: string, actionName: string, type: string): boolean {
  return (
    type === dataTrackingType || (isInjectedAction(actionName) && parameterName !== 'RowIndex')
  );
}

/** Spreadsheets make these actions for their columns. */
function isInjectedAction(name: string): boolean {
  return name === 'addRow' || name === 'updateRow';
}

/** Files and some plain values stand in a record of their own. */
function getPlainValue(value: unknown): unknown {
  return isRecord(value) && isPresent(value['defaultValue']) ? value['defaultValue'] : value;
}

/** Without a duration there is nothing to repeat or to go back from. */
function completeAnimation(configuration: unknown): void {
  if (isRecord(configuration) && String(configuration['duration']) === '0') {
    configuration['runningCount'] = 1;
    configuration['resetAtEnd'] = false;
  }
}
