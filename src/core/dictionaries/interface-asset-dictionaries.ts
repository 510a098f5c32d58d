/*
 * Lists, for each interface asset type, the stored names that differ from those of the player's
 * classes. The classes are empty and only carry the decorator; the tables are what
 * `PTADictionaryService` looks names up in. A name without an entry is kept as it is, so only
 * differences need to be listed. Property names are found whatever their letter case, but action
 * and parameter names must match exactly.
 */
import { PTADictionary } from './pta-dictionary';

// Loading this file registers the stored names of the interface assets that come with the player.

const none = {};

/**
 * An empty table differs from a missing one: with it, `convertProperty` still tries the
 * container's names for what has a container, without it the name is returned at once. Sharing
 * `none` does no harm, since registering merges the tables into new objects.
 */
@PTADictionary({ type: 'InterfaceAsset', actions: none, properties: none, triggers: none })
export class InterfaceAssetPTADictionary {}

/**
 * The misspelt keys are what stored experiences contain, so they must stay: `substractOne` leads
 * to `subtractOne`. For the property, `Count` and `COUNT` both give `count`.
 */
@PTADictionary({
  type: 'SimpleCounter',
  actions: {
    substractOne: { name: 'subtractOne' },
    substract: { name: 'subtract' },
    setinitialValue: { name: 'setInitialValue' },
    setminValue: { name: 'setMinValue' },
    setmaxValue: { name: 'setMaxValue' },
    setcoerceValue: { name: 'setCoerceValue' },
  },
  properties: { Count: 'count' },
  triggers: { CountChanged: 'countChanged' },
})
export class SimpleCounterPTADictionary {}

/**
 * The tables are kept under `type` alone. A stored `Variable` therefore has to pass through
 * `convertOldType` before its names are looked up.
 */
@PTADictionary({
  type: 'GlobalVariable',
  oldType: 'Variable',
  actions: { setoutput: { name: 'setOutput' } },
  properties: none,
  triggers: none,
})
export class GlobalVariablePTADictionary {}

/**
 * A stored `setminimum` with `value` 5 becomes `setMinimum` with `{ minimum: 5 }`.
 */
@PTADictionary({
  type: 'RandomNumberGenerator',
  oldType: 'RandomNumeric',
  actions: {
    setminimum: { name: 'setMinimum', parameters: { value: 'minimum' } },
    setmaximum: { name: 'setMaximum', parameters: { value: 'maximum' } },
    setaccuracy: { name: 'setAccuracy', parameters: { value: 'accuracy' } },
  },
  properties: none,
  triggers: none,
})
export class RandomNumericPTADictionary {}

/**
 * `toUpperCase` has no `name` here, so the action keeps its own and only its parameter `applyTo`
 * turns into `pattern`.
 */
@PTADictionary({
  type: 'TextManipulation',
  actions: {
    settext: { name: 'setText' },
    toUpperCase: { parameters: { applyTo: 'pattern' } },
  },
  properties: { applyTo: 'pattern' },
  triggers: none,
})
export class TextManipulationPTADictionary {}

/**
 * The setters list no parameters, so their values stay under the stored parameter names.
 */
@PTADictionary({
  type: 'TwoValueComparison',
  oldType: 'Comparison',
  actions: {
    setoperator: { name: 'setOperator' },
    setinputA: { name: 'setInputA' },
    setinputB: { name: 'setInputB' },
  },
  properties: none,
  triggers: none,
})
export class TwoValueComparisonPTADictionary {}

/**
 * `setAutomaticRefresh` keeps its name and is listed for its parameter. `convertAction` doesn't
 * split parameter names of this type at points, so `user.name` stays a single key.
 */
@PTADictionary({
  type: 'Rest',
  actions: {
    setRefreshTime: { name: 'setRefreshDelay', parameters: { value: 'refreshDelay' } },
    setAutomaticRefresh: {
      name: 'setAutomaticRefresh',
      parameters: { value: 'isAutomaticRefresh' },
    },
  },
  properties: {
    Result: 'result',
    automaticRefresh: 'isAutomaticRefresh',
    refreshTime: 'refreshDelay',
  },
  triggers: {
    RequestStarted: 'requestStarted',
    RequestCompleted: 'requestCompleted',
    RequestFailed: 'requestFailed',
  },
})
export class RestPTADictionary {}

@PTADictionary({
  type: 'ThreeValueComparison',
  oldType: 'Comparison3',
  actions: {
    setoperator: { name: 'setOperator' },
    setinputA: { name: 'setInputA' },
    setinputB: { name: 'setInputB' },
    setinputC: { name: 'setInputC' },
  },
  properties: none,
  triggers: none,
})
export class ThreeValueComparisonPTADictionary {}

/**
 * Without an action table, an action name is looked up only among those of the container, if there
 * is one. `HCMSBaseId` is found as well, because both sides are compared in lower case.
 */
@PTADictionary({
  type: 'HCMSBase',
  properties: { hCMSBaseId: 'hcmsBaseId', SyncProgress: 'syncProgress' },
})
export class HCMSPTADictionary {}

/**
 * The four stored setters all call their argument `value`, so each needs a parameter entry of its
 * own to reach the right name.
 */
@PTADictionary({
  type: 'Countdown',
  actions: {
    setseconds: { name: 'setSeconds', parameters: { value: 'seconds' } },
    setminutes: { name: 'setMinutes', parameters: { value: 'minutes' } },
    sethours: { name: 'setHours', parameters: { value: 'hours' } },
    setdays: { name: 'setDays', parameters: { value: 'days' } },
  },
  properties: none,
  triggers: none,
})
export class CountdownPTADictionary {}

@PTADictionary({
  type: 'RandomFromList',
  actions: {
    setpossibilities: { name: 'setPossibilities' },
    setseparator: { name: 'setSeparator' },
  },
  properties: none,
  triggers: none,
})
export class RandomFromListPTADictionary {}

/**
 * Several stored triggers may share one new name: `dayNumChanged` and `dayStringChanged` both
 * become `dayChanged`, so the stored name can't be told from the new one. `setam_pm` changes only
 * its name, and its parameter stays as stored.
 */
@PTADictionary({
  type: 'Clock',
  actions: {
    settimezone: { name: 'setTimezone', parameters: { value: 'timezone' } },
    setlanguage: { name: 'setLanguage', parameters: { value: 'language' } },
    setam_pm: { name: 'setAmPm' },
  },
  properties: { am_pm: 'amPm', Timezone: 'timezone' },
  triggers: {
    secondsInAngleChanged: 'secondsChanged',
    minutesInAngleChanged: 'minutesChanged',
    hoursInAngleChanged: 'hoursChanged',
    dayNumChanged: 'dayChanged',
    dayStringChanged: 'dayChanged',
    monthNumChanged: 'monthChanged',
    monthStringChanged: 'monthChanged',
    dateOnlyIsoChanged: 'dateChanged',
    shortDateChanged: 'dateChanged',
    iso8601Changed: 'timeChanged',
  },
})
export class ClockPTADictionary {}

/**
 * Only `value` is renamed in these actions; a parameter stored under another name passes through
 * unchanged.
 */
@PTADictionary({
  type: 'TwitterFeed',
  actions: {
    settag: { name: 'setTag', parameters: { value: 'tag' } },
    setshowReply: { name: 'setShowReply', parameters: { value: 'showReply' } },
    setresultType: { name: 'setResultType', parameters: { value: 'resultType' } },
    settweetFilter: { name: 'setTweetFilter', parameters: { value: 'tweetFilter' } },
    setresultLanguage: { name: 'setResultLanguage', parameters: { value: 'resultLanguage' } },
  },
  properties: none,
  triggers: none,
})
export class TwitterFeedPTADictionary {}
