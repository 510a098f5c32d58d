/*
 * Gives an element a checked state that a toggle set can limit. Changes by actions go through the
 * isChecked setter, which asks ToggleSetRegistry when the button is a member. The registry may
 * uncheck another member meanwhile, which runs through that member's own setter. Changes of name
 * or membership first take the button out of its former set and then, if it is checked, record it
 * in the present one.
 */
import { Action } from '../../core/declaration/action';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { Color, SolidColor } from '../../core/values/color';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import { ToggleSetRegistry } from './toggle-set-registry';

/** An element that can be checked. Of the members of a toggle set, at most one is. */
export class ToggleButtonBehavior {
  static readonly className = 'ToggleButtonBehavior';

  @Property({
    displayName: 'Is Checked',
    description: 'Is Checked',
    type: Boolean,
    defaultValue: false,
  })
  _isChecked!: boolean;

  @Property({
    displayName: 'Checked color',
    description: 'Indicates the color of the button when checked.',
    type: Color,
    defaultValue: SolidColor.SkyBlue,
  })
  checkedColor!: Color;

  /**
   * Without a name the registry allows each change, so membership alone does not tie the button to
   * others.
   */
  @Property({
    displayName: 'Logic Group Name',
    description: 'The group name of the toggle button',
    type: String,
    defaultValue: null,
  })
  _logicGroupName?: string | null;

  /**
   * The registry reads this from the button that is to be unchecked, so members of one set can
   * differ. It does not keep a button checked when another member takes its place.
   */
  @Property({
    displayName: 'Allow to Uncheck',
    description: 'Allow to have no toggle checked in group',
    type: Boolean,
    defaultValue: true,
  })
  allowToUncheck!: boolean;

  @Property({
    displayName: 'Is Member of toggle set',
    description: 'Indicates if the button is a member of toggle set',
    type: Boolean,
    defaultValue: false,
  })
  _isMemberOfToggleSet!: boolean;

  get isChecked(): boolean {
    return this._isChecked;
  }

  /** The toggle set may refuse the change. */
  set isChecked(value: boolean) {
    // Values may arrive as text, such as 'true', and are converted before they are compared.
    const isChecked = Boolean(TypeConversionService.convert(value, Boolean, this));
    if (
      isChecked === this._isChecked ||
      (this._isMemberOfToggleSet &&
        !ToggleSetRegistry.canToggleButtonChanged(isChecked, this._logicGroupName, this))
    ) {
      return;
    }
    // Stored before the trigger is raised, so that handlers read the new state. A member that had
    // to give way has raised its Unchecked by then.
    this._isChecked = isChecked;
    if (isChecked) {
      this.raiseButtonChecked();
    } else {
      this.raiseButtonUnchecked();
    }
  }

  get logicGroupName(): string | null | undefined {
    return this._logicGroupName;
  }

  set logicGroupName(name: string | null | undefined) {
    // Kept because the registry finds the set by name, and after the assignment the former name
    // would be lost.
    const formerName = this._logicGroupName;
    this._logicGroupName = name;
    if (this._logicGroupName !== formerName) {
      ToggleSetRegistry.removeFromToggleSet(formerName, this);
    }
    this.updateToggleSetWhenPropertyChanged();
  }

  get isMemberOfToggleSet(): boolean {
    return this._isMemberOfToggleSet;
  }

  set isMemberOfToggleSet(isMember: boolean) {
    this._isMemberOfToggleSet = isMember;
    if (!this._isMemberOfToggleSet) {
      // The button keeps its checked state; the set merely stops counting it. If another member is
      // recorded, nothing is removed.
      ToggleSetRegistry.removeFromToggleSet(this._logicGroupName, this);
    }
    this.updateToggleSetWhenPropertyChanged();
  }

  @Trigger({
    name: 'Checked',
    displayName: 'Is checked',
    description: 'Raised when the button is checked.',
  })
  raiseButtonChecked(): void {}

  @Trigger({
    name: 'Unchecked',
    displayName: 'Is unchecked',
    description: 'Raised when the button is unchecked.',
  })
  raiseButtonUnchecked(): void {}

  @Action({ displayName: 'Check' })
  check(): void {
    this.isChecked = true;
  }

  @Action({ displayName: 'Uncheck' })
  uncheck(): void {
    this.isChecked = false;
  }

  @Action({ displayName: 'Toggle Check Uncheck' })
  toggleCheckUncheck(): void {
    // Goes through the setter, so a checked member that must stay checked remains so without an
    // error or a trigger.
    this.isChecked = !this.isChecked;
  }

  /** A checked button that joins a set takes the place of the one that was checked there. */
  updateToggleSetWhenPropertyChanged(): void {
    if (this._isChecked && this._isMemberOfToggleSet) {
      // Called for its effect: the registry records this button and unchecks the former one. The
      // answer can be ignored, as it is true for a button to be checked. This button's state does
      // not change, so it raises nothing.
      ToggleSetRegistry.canToggleButtonChanged(true, this._logicGroupName, this);
    }
  }
}
