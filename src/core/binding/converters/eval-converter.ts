/*
 * Runs code that an author wrote, after putting the input in as a JavaScript literal wherever
 * INPUT stands. Missing code and failures both end in null, and failures are also logged.
 */
import { Parameter } from '../../declaration/parameters';
import { WorkerService } from '../../evaluation/worker-service';
import { isPresent } from '../../utils/is-present';
import { Converter, type Given } from './converter';

export class EvalConverter {
  /** "INPUT" stands for the input in the author's code. */
  @Converter({ displayName: 'Eval', description: 'Eval given code.' })
  static async eval(
    @Parameter({
      name: 'input',
      displayName: 'Input',
      description: 'The text to use.',
      type: String,
    })
    input: Given<string>,
    @Parameter({
      name: 'evalFunction',
      displayName: 'Eval Function',
      description: 'The code to eval.',
      type: String,
    })
    evalFunction: Given<string>,
  ): Promise<unknown> {
    if (!evalFunction) {
      return null;
    }
    const expression = toExpression(input);
    // The await inside the try makes a rejected promise from the worker land in the catch.
    try {
      // A function, because "$&" in a replacement text would be expanded.
      return await WorkerService.eval(evalFunction.replaceAll('INPUT', () => expression));
    } catch (error) {
      console.error('Error in EvalConverter: ', error);
      return null;
    }
  }
}

/**
 * JSON.stringify quotes and escapes, so any text stays a single literal. The texts true and false
 * become real booleans, since JSON.parse(true) gives true. An absent input becomes an empty text.
 */
function toExpression(input: Given<string>): string {
  if (input === 'true' || input === 'false') {
    return `JSON.parse(${input})`;
  }
  return isPresent(input) ? JSON.stringify(input) : '""';
}
