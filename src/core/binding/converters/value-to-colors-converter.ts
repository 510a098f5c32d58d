/*
 * Blends two colors by the place of a number between two limits. The number becomes a ratio from 0
 * to 1, readChannels takes both colors apart, and each channel is mixed on its own. A number or
 * color that cannot be read gives null, not an error.
 */
import { Parameter } from '../../declaration/parameters';
import { deploymentSettings } from '../../environment/deployment-settings';
import { isPresent } from '../../utils/is-present';
import { Converter, type Given } from './converter';

const help = `${deploymentSettings.help}/converters/value-to-color`;

export class ValueToColorsConverter {
  @Converter({
    displayName: 'Value to color',
    description: `Converts a number into a color using a linear rule. Click [url=${help}]here[/url] for help.`,
  })
  static valueToColors(
    @Parameter({
      name: 'input',
      displayName: 'Input',
      description: 'The input value.',
      type: Number,
    })
    input: Given<number>,
    @Parameter({ name: 'inputMin', displayName: 'Start value', type: Number, defaultValue: 0 })
    inputMin: Given<number>,
    @Parameter({
      name: 'start_color',
      displayName: 'Start color',
      type: String,
      defaultValue: '#FF000000',
    })
    startColor: Given<string>,
    @Parameter({ name: 'inputMax', displayName: 'End value', type: Number, defaultValue: 1 })
    inputMax: Given<number>,
    @Parameter({
      name: 'end_color',
      displayName: 'End color',
      type: String,
      defaultValue: '#FFFFFFFF',
    })
    endColor: Given<string>,
  ): string | null {
    if (!isPresent(input) || !isPresent(inputMin) || !isPresent(inputMax)) {
      return null;
    }
    // Equal limits would divide by zero, so they give the middle. Otherwise the ratio is held
    // between 0 and 1; not-a-number passes through Math.min and Math.max and is caught below.
    const ratio =
      inputMin === inputMax && !Number.isNaN(input)
        ? 0.5
        : Math.min(Math.max((input - inputMin) / (inputMax - inputMin), 0), 1);
    const start = readChannels(startColor);
    const end = readChannels(endColor);
    if (Number.isNaN(ratio) || !start || !end) {
      return null;
    }
    // Halfway from #FF000000 to #FFFFFFFF the channels 255, 0, 0, 0 become 255, 127, 127, 127, and
    // the result is #ff7f7f7f. Padding keeps a channel such as 5 at two digits.
    const channels = start.map((channel, i) => Math.floor(channel + (end[i] - channel) * ratio));
    return `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
  }
}

/** The first four channels, in the order of the text. */
function readChannels(color: Given<string>): number[] | undefined {
  // Eight hexadecimal digits are required, the # is not. Six digits give undefined, and text after
  // the eighth digit is ignored.
  const digits = /^(?:\s*#)?((?:[\da-f]{2}){4})/i.exec(color ?? '')?.[1];
  return digits?.match(/../g)?.map((channel) => parseInt(channel, 16));
}
