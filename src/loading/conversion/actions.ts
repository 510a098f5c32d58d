/*
 * Turns a stored action into the configuration that the player runs. The target comes first,
 * because its type decides how parameter names are read and is passed to the dictionary. Plain
 * values, effects, trigger arguments and the transition are gathered into one list, from which
 * `PTADictionaryService` fills in the action in place. The steps that need the finished
 * parameters, completing the animation and wrapping tracked data, therefore come last.
 */
import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import type { ActionConfiguration, ConfigurationValues } from '../../core/element-json/records';
import { decodeText } from '../../core/utils/decode-text';
import { isPresent } from '../../core/utils/is-present';
import { StringUtils } from '../../core/utils/string-utils';
import { convertBinding, type Reference } from './bindings';
import { convertBoundValue, convertConvertedValue } from './bound-values';
import type { Conversion, NamedConfiguration } from './conversion';
import { hasContainer } from './property-names';
import type { StoredAction, StoredParameter } from './stored-experience';
import { isRecord } from './stored-values';
import { getVisualEffects } from './visual-effects';

interface ActionParameter {
  paramName: string;
  value?: unknown;
  argumentName?: string;
}

const dataTrackingType = 'Data Tracking';

/**
 * These hold a collection of effects instead of one value. They are compared after lower-casing
 * the first letter, so a stored `RefEffects` matches.
 */
const effectParameters = new Set(['refEffects', 'refBackgroundEffects']);

const transitionNames = new Map([
  ['crossFadeTransition', 'CrossFade'],
  ['blackFadeTransition', 'BlackFade'],
  ['circularTransition', 'Circular'],
  ['slideTransition', 'Slide'],
  ['zoomInTransition', 'ZoomIn'],
  ['zoomOutTransition', 'ZoomOut'],
  ['wipeTransition', 'Wipe'],
]);

/**
 * A single word names the side where the movement ends: `Left` is `RightToLeft`, and `Top` is
 * `BottomToTop`.
 */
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
  // A delay can be a number or the address of a property, so it is converted like a parameter
  // value.
  if (isPresent(stored.delay)) {
    action.delay = convertBoundValue(stored.delay, holder, conversion);
  }
  // The dictionaries know the actions by their names in lower case.
  PTADictionaryService.convertAction(
    action,
    { name, type: stored.type },
    type,
    convertParameters(stored, name, type, holder, conversion),
    hasContainer(target.source),
  );
  // Must follow the dictionary, which gathers the stored `DDuration` and its like into
  // `configuration`.
  completeAnimation(action.parameters['configuration']);
  // Tests the local `name`, since the dictionary may have renamed the action, as from `send` to
  // `sendLogs`. `{ Score: 5 }` becomes `{ dataPoint: { Score: 5 } }`.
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
  // Actions without a target, as navigation can be, act on the experience itself.
  if (!text) {
    const { experience } = conversion;
    return { text: `player://experience/${experience.korvelId}/`, source: experience };
  }
  // A target is an element, also one that is called "Name": the closing "/" says so.
  const path = text.endsWith('/') ? text : `${text}/`;
  const target = convertBinding(path, holder, conversion);
  if (target) {
    return target;
  }
  // Tries the path as an element's address, without its closing slash. `decodeURI` leaves an
  // escaped slash, `%2F`, as it is, so it doesn't become a separator.
  const source = conversion.findElement(decodeText(path.slice(0, -1), decodeURI));
  return source && { text: `player://experience/${source.korvelId}/`, source };
}

function getActionName({ name, actionType, type }: StoredAction): string {
  if (actionType === 'navigate') {
    // A missing type counts as "normal"; "previous" gives `goToPrevious`.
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
  const parameters: ActionParameter[] = [];
  let effects: StoredParameter | undefined;
  for (const parameter of serviceValueParameter ?? []) {
    const paramName = getParameterName(parameter, actionName, type);
    if (!effects && effectParameters.has(paramName)) {
      // Set aside because one collection can become several parameters, which are added after the
      // plain ones.
      effects = parameter;
    } else {
      // A converter takes precedence over a plain value.
      const value = parameter.convertedValue
        ? convertConvertedValue(parameter.convertedValue, holder, conversion)
        : convertBoundValue(getPlainValue(parameter.value), holder, conversion);
      parameters.push({ paramName, value });
    }
  }
  for (const { name, value } of getVisualEffects(effects)) {
    parameters.push({ paramName: name, value: convertBoundValue(value, holder, conversion) });
  }
  for (const parameter of serviceArgumentParameter ?? []) {
    // Passes on the name of the trigger's argument, not a value: `ScreenX` goes on as `screenX`.
    parameters.push({
      paramName: getParameterName(parameter, actionName, type),
      argumentName: StringUtils.toLowerCaseFirstChar(parameter.argumentName) ?? undefined,
    });
  }
  const value = transition && convertTransition(transition, holder, conversion);
  if (value) {
    parameters.push({ paramName: 'transition', value });
  }
  return parameters;
}

function convertTransition(
  stored: NonNullable<StoredAction['transition']>,
  holder: NamedConfiguration,
  conversion: Conversion,
): ConfigurationValues | undefined {
  // The first key tells the kind, as in `{ slideTransition: { duration: 1 } }`. An empty record
  // gives no transition.
  const kind = Object.keys(stored).at(0);
  if (kind === undefined) {
    return undefined;
  }
  const { duration, direction } = stored[kind];
  // Kinds and directions that the tables lack pass through unchanged.
  return {
    name: transitionNames.get(kind) ?? kind,
    duration: convertBoundValue(duration, holder, conversion),
    direction: direction ? (transitionDirections.get(direction) ?? direction) : 'none',
  };
}

/** Names of columns and of tracked data are the author's own, and stay as they are. */
function getParameterName(
  { paramName }: StoredParameter,
  actionName: string,
  type: string,
): string {
  // For tracking, `Score` stays `Score`; elsewhere `Value` becomes `value`. `RowIndex` belongs to
  // the row actions themselves, not to a column.
  const isNamedByAuthor =
    type === dataTrackingType || (isInjectedAction(actionName) && paramName !== 'RowIndex');
  return isNamedByAuthor ? paramName : StringUtils.toLowerCaseFirstChar(paramName);
}

/** Spreadsheets make these actions for their columns. */
function isInjectedAction(name: string): boolean {
  // Expects the lower-case first letter that `getActionName` gives.
  return name === 'addRow' || name === 'updateRow';
}

/** Files and some plain values stand in a record of their own. */
function getPlainValue(value: unknown): unknown {
  // Tested for presence, not truth: `{ type: 'boolean', defaultValue: false }` gives false. A
  // record without a `defaultValue` is passed on whole.
  return isRecord(value) && isPresent(value['defaultValue']) ? value['defaultValue'] : value;
}

/** Without a duration there is nothing to repeat or to go back from. */
function completeAnimation(configuration: unknown): void {
  // As text, 0 and "0" are equal. A missing duration reads "undefined" and changes nothing.
  if (isRecord(configuration) && String(configuration['duration']) === '0') {
    configuration['runningCount'] = 1;
    configuration['resetAtEnd'] = false;
  }
}
