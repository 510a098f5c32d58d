/*
 * Publishes a random number that lies a whole number of steps away from the lower limit. Three
 * actions set the limits and the step size; they share `#change`, which raises the setting's own
 * trigger and then has `generate` draw again. The Generate action draws without any change of
 * settings. The redraw belongs to these actions and not to the properties, which are plain fields.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isPresent } from '../../core/utils/is-present';
import { KorvelElement } from '../../runtime/element/korvel-element';

/** Draws a number from a range, on a grid of steps that starts at the minimum. */
@Asset({ name: 'RandomNumberGenerator', behaviors: [] })
export class RandomNumberGenerator extends KorvelElement {
  static override readonly className: string = 'RandomNumberGenerator';

  @Property({
    displayName: 'minimum',
    description: 'Indicates the minimum value of the random to be generated.',
    type: Number,
    defaultValue: 0,
  })
  minimum!: number;

  @Property({
    displayName: 'maximum',
    description: 'Indicates the maximum value of the random to be generated.',
    type: Number,
    defaultValue: 100,
  })
  maximum!: number;

  @Property({
    displayName: 'accuracy',
    description: 'Indicates the accuracy of the random value to be generated.',
    type: Number,
    defaultValue: 1,
  })
  accuracy!: number;

  @Property({ displayName: 'output', description: 'Output value.', type: Number, defaultValue: 0 })
  output!: number;

  @Trigger({ name: 'minimumChanged', displayName: 'Minimum Changed' })
  minimumChanged(): void {}

  @Trigger({ name: 'maximumChanged', displayName: 'Maximum Changed' })
  maximumChanged(): void {}

  @Trigger({ name: 'accuracyChanged', displayName: 'Accuracy Changed' })
  accuracyChanged(): void {}

  @Trigger({ name: 'outputChanged', displayName: 'Output Changed' })
  outputChanged(): void {}

  @Action({ displayName: 'Set minimum' })
  setMinimum(
    @Parameter({
      name: 'minimum',
      displayName: 'Minimum',
      description: 'The minimum value.',
      type: Number,
    })
    minimum: number,
  ): void {
    this.#change('minimum', minimum);
  }

  @Action({ displayName: 'Set maximum' })
  setMaximum(
    @Parameter({
      name: 'maximum',
      displayName: 'Maximum',
      description: 'The maximum value.',
      type: Number,
    })
    maximum: number,
  ): void {
    this.#change('maximum', maximum);
  }

  @Action({ displayName: 'Set accuracy' })
  setAccuracy(
    @Parameter({
      name: 'accuracy',
      displayName: 'Accuracy',
      description: 'The accuracy value.',
      type: Number,
    })
    accuracy: number,
  ): void {
    this.#change('accuracy', accuracy);
  }

  /** The nearest step counts, even where it lies above the maximum. */
  @Action({ displayName: 'Generate' })
  generate(): void {
    const { minimum, maximum, accuracy } = this;
    // A draw needs all three settings. While one is missing, the old output stays and its trigger
    // is not raised.
    if ([minimum, maximum, accuracy].every(isPresent)) {
      // With minimum 5, maximum 10, accuracy 2 and a random value of 0.5, the distance 2.5 is 1.25
      // steps, rounded to 1, which gives 7. Rounding leaves the first step half the share of an
      // inner one: from 0 to 100 in steps of 1, only distances up to 0.5 can give 0.
      this.output =
        minimum + accuracy * Math.round((Math.random() * (maximum - minimum)) / accuracy);
      // Raised for each draw, even if the number is the same as before.
      this.outputChanged();
    }
  }

  /**
   * The trigger is found by adding "Changed" to the name of the setting, so a property and its
   * trigger have to be renamed together.
   */
  #change(setting: 'minimum' | 'maximum' | 'accuracy', value: number): void {
    const before = this[setting];
    this[setting] = value;
    // Compares what the property holds after the write, not the argument, so the stored value
    // decides whether anything changed.
    if (this[setting] !== before) {
      // The setting's trigger goes first, before the output is replaced.
      this[`${setting}Changed`]();
      this.generate();
    }
  }
}
