/*
 * Turns a small table of arrow and page keys into trigger records that send an experience to its
 * previous or next scene with a slide. The table holds what differs between the two ways, and the
 * builder adds what they share. A separate check on the focused element tells whether keystrokes
 * belong to a text field instead.
 */
import { ETriggerKeyName } from '../../behaviors/input/keyboard-trigger-behavior';
import { EComparisonOperator, ELogicalOperator } from '../../core/element-json/enumerations';
import type { TriggerConfiguration } from '../../core/element-json/records';
import { ETransitionDirection, ETransitionType } from './transition-plans';

const navigations = [
  {
    keys: [ETriggerKeyName.ArrowLeft, ETriggerKeyName.ArrowUp, ETriggerKeyName.PageUp],
    action: 'goToPrevious',
    direction: ETransitionDirection.LeftToRight,
  },
  {
    keys: [ETriggerKeyName.ArrowRight, ETriggerKeyName.ArrowDown, ETriggerKeyName.PageDown],
    action: 'goToNext',
    direction: ETransitionDirection.RightToLeft,
  },
];

/** The trigger records by which the arrow and page keys turn the scenes of an experience. */
export function createNavigationTriggers(experienceId: number | undefined): TriggerConfiguration[] {
  // One record per way is enough, because its key conditions are joined by Or: a single matching
  // key fires the action.
  return navigations.map(({ keys, action, direction }) => ({
    trigger: 'KeyPressed',
    conditions: {
      operator: ELogicalOperator.Or,
      conditions: keys.map((key) => ({
        leftOperand: 'player://trigger/keys',
        operator: EComparisonOperator.Equal,
        rightOperand: key,
      })),
    },
    actions: [
      {
        name: action,
        target: experienceId,
        delay: 0,
        parameters: { transition: { name: ETransitionType.Slide, duration: 1, direction } },
      },
    ],
  }));
}

/** Whether the keys that are pressed now go into a text field. */
export function isTyping(): boolean {
  // With no focused element the optional call yields undefined, which counts as not typing.
  return document.activeElement?.matches('input, textarea') ?? false;
}
