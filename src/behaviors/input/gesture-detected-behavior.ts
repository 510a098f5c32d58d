/*
 * Gives an element a trigger that carries the name of a gesture, which actions can read as
 * `gestureName`. The method body is empty because the decorator does the raising.
 */
import { Parameter } from '../../core/declaration/parameters';
import { EPropagationMode } from '../../core/declaration/tree-event';
import { Trigger } from '../../core/declaration/trigger';

/** An element that tells when a visitor swipes over it. */
export class GestureDetectedBehavior {
  static readonly className = 'GestureDetectedBehavior';

  /**
   * Parents hear of the gesture only if the element leaves it unused.
   */
  @Trigger({
    name: 'GestureDetected',
    displayName: 'Gesture Detected',
    propagationMode: EPropagationMode.UntilUsed,
  })
  raiseGestureDetected(
    @Parameter({
      name: 'gestureName',
      displayName: 'Type',
      description: 'Gesture type',
      type: String,
    })
    _gestureName: string,
  ): void {}
}
