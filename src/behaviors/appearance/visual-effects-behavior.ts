/*
 * Turns five numbers, for blur, sepia, grayscale, hue rotation and brightness, into the single CSS
 * filter text of an element. The numbers live in the fields with an underscore; a public property
 * writes its field and has renewFilter rebuild the text. The older effects text is parsed into the
 * same fields. applyEffects takes a full set at once, and either sets the filter directly or
 * animates to it first; the fields follow only if the new effects are to stay.
 */
import {
  type AnimationConfiguration,
  AnimationParameter,
} from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import { Action } from '../../core/declaration/action';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { isPresent } from '../../core/utils/is-present';
import { isNumber } from '../../core/utils/numbers';

type Effect = '_blur' | '_sepia' | '_grayscale' | '_hueRotation' | '_brightness';

/** By the words of the older effects text. A piece of it counts for the first one that it contains. */
const effectsByWord: readonly (readonly [word: string, effect: Effect])[] = [
  ['Blur', '_blur'],
  ['Sepia', '_sepia'],
  ['Grayscale', '_grayscale'],
  ['HueRotate', '_hueRotation'],
  ['Brightness', '_brightness'],
];

/** An element or a container that is drawn through a filter. */
export class VisualEffectsBehavior {
  static readonly className = 'VisualEffectsBehavior';

  /** The CSS filter. */
  filter = 'none';

  /** Pixels of the experience. */
  @EffectProperty('Blur', 100) blur!: number;
  /** Percent. */
  @EffectProperty('Sepia', 100) sepia!: number;
  @EffectProperty('Grayscale', 100) grayscale!: number;
  /** Degrees. */
  @EffectProperty('Hue rotation', 360) hueRotation!: number;
  /** Percent. */
  @EffectProperty('Brightness', 1000, 100) brightness!: number;

  /**
   * EffectProperty finds these fields by putting an underscore before the property's name, so both
   * must be renamed together. Writing one directly leaves the filter as it is, which lets code set
   * several and build the filter once.
   */
  _blur!: number;
  _sepia!: number;
  _grayscale!: number;
  _hueRotation!: number;
  _brightness!: number;

  @Property({ displayName: 'Effects', type: String }) _effects?: string;

  /** All effects in one text, as older experiences store them. */
  get effects(): string | undefined {
    return this._effects;
  }

  set effects(effects: string | null | undefined) {
    // An absent or empty text changes nothing, so it does not take effects away.
    if (!isPresent(effects) || String(effects) === '' || effects === this._effects) {
      return;
    }
    this._effects = effects;
    // The number is what follows the first double quote of a piece: Blur="5" gives 5 for _blur.
    // Without a quote the result is NaN, which is passed over below, as 0 is, and the field keeps
    // its former value.
    for (const piece of String(effects).split('<')) {
      const value = Number.parseInt(piece.split('"')[1], 10);
      const effect = effectsByWord.find(([word]) => piece.includes(word))?.[1];
      if (value && effect) {
        this[effect] = value;
      }
    }
    this.renewFilter();
  }

  /** Effects that are not given are taken away. */
  @Action({
    displayName: 'Apply effects',
    description: 'Apply visual effects on this asset.',
    validate: true,
  })
  async applyEffects(
    @EffectParameter('blur', 'Blur', 100) blur?: number | null,
    @EffectParameter('sepia', 'Sepia', 100) sepia?: number | null,
    @EffectParameter('grayscale', 'Grayscale', 100) grayscale?: number | null,
    @EffectParameter('hueRotation', 'Hue Rotation', 360) hueRotation?: number | null,
    @EffectParameter('brightness', 'Brightness', 1000) brightness?: number | null,
    @AnimationParameter configuration?: AnimationConfiguration | null,
  ): Promise<void> {
    const target = this.getFilter(blur, sepia, grayscale, hueRotation, brightness);
    if (!configuration) {
      AnimationService.deleteConflictingAnimations(this, { filter: target });
    } else if (await this.animateFilter(target, configuration)) {
      // The fields keep their former values, and the filter stays as the animation has left it.
      return;
    }
    // With a blur of 5 and nothing else, this leaves 5, 0, 0, 0 and 100: brightness is neutral at
    // 100, not at 0.
    this._blur = blur ?? 0;
    this._sepia = sepia ?? 0;
    this._grayscale = grayscale ?? 0;
    this._hueRotation = hueRotation ?? 0;
    this._brightness = brightness ?? 100;
    this.filter = target;
  }

  /** A value that is not there, or no number, has no effect. */
  getFilter(
    blur?: number | null,
    sepia?: number | null,
    grayscale?: number | null,
    hueRotation?: number | null,
    brightness?: number | null,
  ): string {
    // Only the blur is a length, so only it follows the scale: 10 at a scale of 0.5 becomes
    // blur(5px).
    const radius = numberOr(0, blur) * ExperienceService.getInstance().scale;
    // The five functions come in a fixed order, neutral ones included, so two filters made here
    // differ only in their numbers.
    return [
      `blur(${radius}px)`,
      `sepia(${numberOr(0, sepia)}%)`,
      `grayscale(${numberOr(0, grayscale)}%)`,
      `hue-rotate(${numberOr(0, hueRotation)}deg)`,
      `brightness(${numberOr(100, brightness)}%)`,
    ].join(' ');
  }

  renewFilter(): void {
    this.filter = this.getFilter(
      this._blur,
      this._sepia,
      this._grayscale,
      this._hueRotation,
      this._brightness,
    );
  }

  /** Answers whether the effects are to stay as they are: they were reset, or something else took over. */
  async animateFilter(filter: string, configuration: AnimationConfiguration): Promise<boolean> {
    let isOver = configuration.resetAtEnd;
    // The word none has no numbers to start from, so the neutral form of the same five functions
    // replaces it.
    if (this.filter.includes('none')) {
      this.filter = this.getFilter();
    }
    try {
      await AnimationService.animate(this, configuration, { filter }, (isInterrupted) => {
        isOver ||= isInterrupted;
      });
    } catch (failure) {
      // A failure goes no further than the log: unless the effects were to be reset or something
      // took over, the caller then sets the target at once.
      LoggerService.error('player', 'Fail to animate the effects.', failure);
    }
    return isOver;
  }
}

function numberOr(neutral: number, value: unknown): number {
  return isNumber(value) ? value : neutral;
}

/** Declares the effect on a field of its own; another value renews the filter. */
function EffectProperty(
  displayName: string,
  maxValue: number,
  defaultValue = 0,
): PropertyDecorator {
  return (target, member) => {
    // For hueRotation this is _hueRotation. The declaration goes to that field, while the accessor
    // below takes the property's own name on the prototype.
    const field = `_${String(member)}` as Effect;
    Property({ displayName, type: Number, defaultValue, minValue: 0, maxValue })(target, field);
    Object.defineProperty(target, member, {
      get(this: VisualEffectsBehavior) {
        return this[field];
      },
      set(this: VisualEffectsBehavior, value: number) {
        if (value !== this[field]) {
          this[field] = value;
          this.renewFilter();
        }
      },
      configurable: true,
    });
  };
}

/**
 * There is no default here: an effect left out arrives as undefined, and applyEffects puts the
 * neutral value in its place.
 */
function EffectParameter(name: string, displayName: string, maxValue: number): ParameterDecorator {
  return Parameter({ name, displayName, type: Number, minValue: 0, maxValue });
}
