/*
 * Does arithmetic on bound numbers: the four basic operations, the absolute value and a linear
 * mapping from one range to another. The methods keep no state and share only the declaration of
 * their first parameter, so the order of calls does not matter. Dividing by zero follows
 * JavaScript and gives infinity or not-a-number, not an error.
 */
import { Parameter, type ParameterOptions } from '../../declaration/parameters';
import { isPresent } from '../../utils/is-present';
import { Converter, type Given } from './converter';

// Null counts as 0 in all of these, an absent operand makes the result not-a-number.

const numberInput: ParameterOptions = {
  name: 'input',
  displayName: 'Input',
  description: 'The input value.',
  type: Number,
};

export class AddConverter {
  @Converter({ displayName: 'Add', description: 'Add a value' })
  static add(
    @Parameter(numberInput)
    input: Given<number>,
    @Parameter({
      name: 'param',
      displayName: 'Value To Add',
      description: 'The value to add to the input.',
      type: Number,
    })
    param: Given<number>,
  ): number {
    // With a text operand + would join instead of add: "2" and 3 would give "23". Number() makes
    // it 5. The other operations need no such step, since -, * and / convert by themselves.
    return Number(input) + Number(param);
  }
}

export class SubtractConverter {
  @Converter({ displayName: 'Subtract', description: 'Subtract a value' })
  static subtract(
    @Parameter(numberInput)
    input: number,
    @Parameter({
      name: 'param',
      displayName: 'Value To Subtract',
      description: 'The value to subtract to the input.',
      type: Number,
    })
    param: number,
  ): number {
    return input - param;
  }
}

export class MultiplyConverter {
  @Converter({ displayName: 'Multiply', description: 'Multiply a value' })
  static multiply(
    @Parameter(numberInput)
    input: number,
    @Parameter({
      name: 'param',
      displayName: 'Value To Use to Multiply',
      description: 'The value to use to multiply the input.',
      type: Number,
    })
    param: number,
  ): number {
    return input * param;
  }
}

export class DivideConverter {
  @Converter({ displayName: 'Divide', description: 'Divide a value' })
  static divide(
    @Parameter(numberInput)
    input: number,
    @Parameter({
      name: 'param',
      displayName: 'Value To Use to divide',
      description: 'The value to use to divide the input.',
      type: Number,
    })
    param: number,
  ): number {
    // A null divisor counts as 0, so 6 / null gives Infinity and 0 / null gives not-a-number.
    return input / param;
  }
}

export class AbsoluteConverter {
  @Converter({ displayName: 'Absolute', description: 'Absolute a value' })
  static absolute(
    @Parameter(numberInput)
    input: number,
  ): number {
    return Math.abs(input);
  }
}

export class LinearConverter {
  @Converter({
    displayName: 'Linear',
    description: 'Converts a value using a linear rule with an optional threshold.',
  })
  static linear(
    @Parameter({ ...numberInput, description: 'The number to use.' })
    input: Given<number>,
    @Parameter({
      name: 'inputMin',
      displayName: 'Input Minimum',
      description: 'The input value for the first conversion.',
      type: Number,
    })
    inputMin: number,
    @Parameter({
      name: 'outputMin',
      displayName: 'Output Minimum',
      description: 'The output value of the first conversion.',
      type: Number,
    })
    outputMin: Given<number>,
    @Parameter({
      name: 'inputMax',
      displayName: 'Input Maximum',
      description: 'The input value for the second conversion.',
      type: Number,
    })
    inputMax: number,
    @Parameter({
      name: 'outputMax',
      displayName: 'Output Maximum',
      description: 'The output value of the second conversion.',
      type: Number,
    })
    outputMax: number,
    @Parameter({
      name: 'limitMin',
      displayName: 'Limit Minimum',
      description: 'Limit to lower end of Output.',
      type: Boolean,
    })
    limitMin?: Given<boolean>,
    @Parameter({
      name: 'limitMax',
      displayName: 'Limit Maximum',
      description: 'Limit to upper end of Output.',
      type: Boolean,
    })
    limitMax?: Given<boolean>,
  ): number | undefined {
    // Without this check null would count as 0 and be mapped like a real number.
    if (!isPresent(input)) {
      return undefined;
    }
    // Place of the input between the two input points: 0 at inputMin, 1 at inputMax. From 0 to 50,
    // an input of 25 gives 0.5 and -10 gives -0.2. The two points must differ, as their distance
    // is the divisor.
    let ratio = (input - inputMin) / (inputMax - inputMin);
    // The limits act on the ratio, not on the output, so they also work when the output falls:
    // from 100 down to 0, limitMin holds the result at 100. Without limits the line runs on past
    // both ends.
    if (limitMin && ratio < 0) {
      ratio = 0;
    }
    if (limitMax && ratio > 1) {
      ratio = 1;
    }
    // Needed for the + below, which would join a text; null becomes 0. From 10 to 20, a ratio of
    // 0.5 gives 10 + 0.5 * 10 = 15.
    const start = Number(outputMin);
    return start + ratio * (outputMax - start);
  }
}
