import { ElementPart } from '../../core/binding/element-part';
import { BindingService } from '../../core/binding/binding-service';
import { applyConfiguredValue } from '../../runtime/element/configured-values';

/**
 * One configured trigger of a container that depends on values of its own, each of which may be bound.
 * It has no identifier, so that it hears of changed values at once.
 */
export abstract class TriggerSetting extends ElementPart {
  #members: readonly string[] = [];
  readonly #onChanged = (value: unknown) => {
    this.applyChange(value);
  };

  override dispose(): void {
    super.dispose();
    for (const member of this.#members) {
      this.unsubscribeFromPropertyChanged(member, this.#onChanged);
    }
    BindingService.clearBindingsForElement(this);
  }

  /** Gives the members their configured values, and follows them from then on. */
  protected applySettings<Settings extends object>(
    settings: Settings,
    ...members: (keyof Settings & string)[]
  ): void {
    this.#members = members;
    for (const member of members) {
      void applyConfiguredValue(this, member, settings[member], this, false);
      this.subscribeToPropertyChanged(member, this.#onChanged);
    }
  }

  /** Called with the new value of any of the members. */
  protected abstract applyChange(value: unknown): void;
}
