// Loading this file registers the value converters that come with the player.
import './compute-output-converter';
import './date-output-converter';
import './eval-converter';
import './logic-converters';
import './number-converters';
import './text-converters';
import './value-to-colors-converter';
import './web-converters';
