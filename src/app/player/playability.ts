import type { ExperienceConfiguration } from '../../core/element-json/records';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { isPresent } from '../../core/utils/is-present';

/** In pixels; browsers lay out nothing longer. */
const longestSide = 2 ** 25;

/** Fails for an experience that would load without an error and leave the screen blank. */
export function checkPlayability(configuration: ExperienceConfiguration): void {
  for (const side of ['width', 'height'] as const) {
    const length: unknown = configuration.container?.[side];
    if (isPresent(length) && !(Number(length) > 0 && Number(length) <= longestSide)) {
      refuse(`The ${side} of the experience is unusable: ${JSON.stringify(length)}.`);
    }
  }
  if (!configuration.scenes?.length) {
    refuse('The experience has no scene.');
  }
}

function refuse(reason: string): never {
  throw new PlayerError(ErrorCode.ExperienceLoadingFailed_20404, new Error(reason));
}
