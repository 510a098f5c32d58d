import type { ToggleButtonBehavior } from './toggle-button-behavior';

/**
 * Knows the checked member of each toggle set. Sets are found by the name that the author gave them, in
 * all scenes and experiences; the member of a set that is no longer shown may be disposed.
 */
export class ToggleSetRegistry {
  static readonly toggleCheckedByGroup = new Map<string, ToggleButtonBehavior>();

  /**
   * Whether the button may take the checked state. A button that is to be checked takes the place of the
   * one that was.
   */
  static canToggleButtonChanged(
    isChecked: boolean,
    groupName: string | null | undefined,
    button: ToggleButtonBehavior,
  ): boolean {
    if (!groupName) {
      return true;
    }
    const previous = this.toggleCheckedByGroup.get(groupName);
    if (!isChecked) {
      return button.allowToUncheck || (previous !== undefined && previous !== button);
    }
    // Recorded first: a set that must keep a checked member lets the previous one go only then.
    this.toggleCheckedByGroup.set(groupName, button);
    if (previous !== button) {
      previous?.uncheck();
    }
    return true;
  }

  /** The set forgets the button if it is the one recorded. */
  static removeFromToggleSet(
    groupName: string | null | undefined,
    button: ToggleButtonBehavior,
  ): void {
    if (groupName && this.toggleCheckedByGroup.get(groupName) === button) {
      this.toggleCheckedByGroup.delete(groupName);
    }
  }
}
