/*
 * Joins twelve inputs in the order of their letters and tells of the result when it differs from
 * the last one. The class body holds just the output, the common setter and the joining; the loop
 * below it declares the inputs and their single actions on the prototype, by calling the
 * decorators as plain functions. Both sides take their names from `inputs`, so that list settles
 * the names and the order.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Computor } from '../../core/declaration/computor';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { KorvelElement } from '../../runtime/element/korvel-element';

const letters = [...'ABCDEFGHIJKL'];
const inputs = letters.map((letter) => `input${letter}`);

/** Joins the twelve texts `inputA` to `inputL`, each of which has its action, such as `setInputA`. */
@Asset({ name: 'TextConcatenation', behaviors: [] })
export class TextConcatenation extends KorvelElement {
  static override readonly className: string = 'TextConcatenation';

  @Property({
    displayName: 'Output',
    description: 'Output',
    type: String,
    defaultValue: '',
    readOnly: true,
  })
  output!: string;

  @Trigger({ name: 'outputChanged', displayName: 'OutputChanged' })
  outputChanged(
    @Parameter({ name: 'Output', displayName: 'Output', type: String }) _output: string,
  ): void {}

  setInputs(...values: unknown[]): void {
    // Runs over the names, not the values: an input whose position has no value is set to
    // undefined, and values after the twelfth are ignored.
    inputs.forEach((input, position) => Reflect.set(this, input, values[position]));
  }

  /** An input without value adds nothing. */
  @Computor({ inputs })
  evaluate(): void {
    // `join` writes null and undefined as empty text, so inputs without value need no test.
    const output = inputs.map((input): unknown => Reflect.get(this, input)).join('');
    if (output !== this.output) {
      this.output = output;
      this.outputChanged(output);
    }
  }
}

const { prototype } = TextConcatenation;

letters.forEach((letter, position) => {
  const name = inputs[position];
  const displayName = `Input ${letter}`;
  Property({ displayName, description: displayName, type: String, defaultValue: '' })(
    prototype,
    name,
  );

  const action = `setInput${letter}`;
  const setInput = {
    // A method and not an arrow function, because `this` must be the element on which the action
    // is called.
    value(this: TextConcatenation, text: unknown) {
      Reflect.set(this, name, text);
    },
  };
  // Defined this way, the action cannot be assigned over or defined anew later.
  Object.defineProperty(prototype, action, setInput);
  const parameter = Parameter({ name, displayName, type: String });
  parameter(prototype, action, 0);
  // The position must match the index at which `setInputs` reads its values: `inputC` is parameter
  // 2 in both.
  parameter(prototype, 'setInputs', position);
  Action({ displayName: `Set ${displayName}` })(prototype, action, setInput);
});

// Comes after the loop, when the twelve parameters of `setInputs` have been declared, just as
// TypeScript applies parameter decorators before the one of their method.
Action({ displayName: 'Concatenate all inputs' })(prototype, 'setInputs', {
  value: prototype.setInputs,
});
