import type { AnimationConfiguration } from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import { type Color, isGradient } from '../../core/values/color';
import { LoggerService } from '../../core/logging/logger-service';

/** Completes when the member has the value: after the animation, at once without a configuration. */
export async function changeMember(
  object: object,
  member: string,
  value: unknown,
  configuration?: AnimationConfiguration | null,
): Promise<void> {
  if (!configuration) {
    AnimationService.deleteConflictingAnimations(object, { [member]: value });
    (object as Record<string, unknown>)[member] = value;
    return;
  }
  try {
    await AnimationService.animate(object, configuration, {
      [member]: typeof value === 'number' ? value : String(value),
    });
  } catch (failure) {
    LoggerService.error('player', `Fail to animate '${member}'.`, failure);
  }
}

/** The same for colours. Gradients do not blend: one gives way to its first colour, or comes at once. */
export async function changeColor(
  object: object,
  member: string,
  color: Color | null | undefined,
  configuration?: AnimationConfiguration | null,
): Promise<void> {
  if (!color || color.isGradient()) {
    return changeMember(object, member, color);
  }
  const current = (object as Record<string, unknown>)[member];
  if (configuration && isGradient(current) && current.gradientPoints.length > 0) {
    await changeMember(object, member, current.gradientPoints[0].color);
  }
  return changeMember(object, member, color, configuration);
}
