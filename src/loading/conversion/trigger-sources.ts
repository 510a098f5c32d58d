/*
 * Brings the differently stored triggers of an element into one shape: the stored trigger, its
 * event name and, where one is needed, the setting for the element's container. readTrigger picks
 * the kind of a single attachment; readTriggers drops attachments without a trigger and then
 * numbers the settings. The numbers come from the conversion, which elements share, so the order
 * of calls decides them.
 */
import type { ConfigurationValues } from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';
import type { Conversion } from './conversion';
import type { StoredAttachment, StoredTrigger } from './stored-experience';

export interface TriggerSource {
  stored: StoredTrigger;
  eventName: string;
  setting?: TriggerSetting;
}

/** What the element's box needs to raise the trigger. */
interface TriggerSetting {
  korvelId: number;
  list: string;
  /** Set beside the list. */
  flag?: string;
  /** Absent for a drop target, which the conditions name. */
  values?: ConfigurationValues;
}

/**
 * A setting before it is numbered, since readTrigger doesn't get the conversion.
 */
type NewSource = Omit<TriggerSource, 'setting'> & { setting?: Omit<TriggerSetting, 'korvelId'> };

const dropEvents = new Set(['DragEnter', 'DragLeave', 'DroppedOver']);

/** The settings of triggers are numbered with the elements. */
export function readTriggers(
  attachments: readonly StoredAttachment[],
  conversion: Conversion,
): TriggerSource[] {
  // Filtering comes before numbering, and a trigger without a setting draws no identifier: a
  // timer, a tap and an inactivity trigger use up two.
  return attachments
    .map(readTrigger)
    .filter(isPresent)
    .map(({ stored, eventName, setting }) => ({
      stored,
      eventName,
      setting: setting && { ...setting, korvelId: conversion.createIdentifier() },
    }));
}

/**
 * The first kind found wins, in the order timer, inactivity, activity, event, so an attachment
 * gives one trigger at most.
 */
function readTrigger(attachment: StoredAttachment): NewSource | undefined {
  const timer = attachment.timerTrigger ?? attachment.presentationTimerTrigger;
  if (timer) {
    const { interval, numberOfTicks } = timer;
    return {
      stored: timer,
      eventName: 'TimerHasElapsed',
      setting: { list: 'timerTriggersConfiguration', values: { interval, numberOfTicks } },
    };
  }
  const inactivity = attachment.inactivityTrigger ?? attachment.presentationInactivityTrigger;
  if (inactivity) {
    // The new names become the keys of the record in the container.
    const { timeoutInSeconds: inactivityTimeout, repeatTimer: repeatInactivityTimer } = inactivity;
    return {
      stored: inactivity,
      eventName: 'HasBeenInactive',
      setting: {
        list: 'inactivityTriggersConfiguration',
        flag: 'isInactivityTimerActive',
        values: { inactivityTimeout, repeatInactivityTimer },
      },
    };
  }
  const activity = attachment.userActivityTrigger ?? attachment.presentationUserActivityTrigger;
  if (activity) {
    return {
      stored: activity,
      eventName: 'UserActivityDetected',
      setting: {
        list: 'activityDetectedTriggersConfiguration',
        flag: 'isUserActivityTimerActive',
        values: { delayBetweenUserInteractions: activity.delayInSeconds },
      },
    };
  }
  const stored = attachment.eventTrigger ?? attachment.presentationEventTrigger;
  if (!stored) {
    return undefined;
  }
  const { eventName = '' } = stored;
  // Without values, convertTriggers takes this for a drop target: it reads the target from the
  // conditions and adds no comparison with a timer's number.
  const setting = { list: 'dropTargetTriggersConfiguration', flag: 'hasDragAndDropTrigger' };
  return { stored, eventName, setting: dropEvents.has(eventName) ? setting : undefined };
}
