/*
 * Keeps at most one on-screen keyboard, tied to the experience it was created for, behind static
 * methods. `initService` replaces the previous keyboard and starts reading the keyboard setting;
 * until that comes back as on, requests to show the keyboard are ignored. Moves and turns go to
 * the keyboard's container, and only while it is shown. Where no virtual keyboard is needed there
 * is no instance, and the optional calls come to nothing.
 */
import type { AnimationConfiguration } from '../core/animation/animation-configuration';
import { Service } from '../core/declaration/service-registry';
import { ExperienceService } from '../core/experience/experience-service';
import { SettingsService } from '../core/settings/settings-service';
import type { Experience } from '../runtime/experience/experience';
import {
  isVirtualKeyboardNeeded,
  type KeyboardRequestor,
} from '../runtime/experience/virtual-keyboard';
import { ExperienceKeyboard, keyboardAnimation } from './experience-keyboard';
import type { KeyboardLayout } from './layouts/keyboard-layouts';
import { findDualLayout, findLayout, findPad } from './layouts/layout-lookup';

type Animation = AnimationConfiguration | null;

/** Runs the on-screen keyboard of the experience that plays. */
@Service({ name: 'VirtualKeyboardService' })
export class VirtualKeyboardService {
  static readonly isVirtualKeyboardNeeded = isVirtualKeyboardNeeded;
  static readonly getDualKeyboardLayout = findDualLayout;

  private static keyboard: ExperienceKeyboard | undefined;
  private static keyboardSetting: boolean | undefined;

  static get experience(): Experience | undefined {
    return this.keyboard?.experience;
  }

  static initService(experience: Experience): void {
    // An experience that was overtaken by this one doesn't call it.
    this.dispose();
    // The previous keyboard is gone by now, even if the new experience needs none.
    if (!isVirtualKeyboardNeeded()) {
      return;
    }
    const keyboard = (this.keyboard = new ExperienceKeyboard(experience));
    this.updateScale();
    SettingsService.getKeyboardSettingValue().then(
      (isOn) => {
        // The setting arrives later, when `dispose` or another `initService` may have run. The
        // comparison keeps a late answer from being applied to a successor.
        if (keyboard === this.keyboard) {
          this.keyboardSetting = isOn;
        }
      },
      (failure: unknown) =>
        console.error('Error while trying to retrieve keyboard setting', failure),
    );
  }

  static showVirtualKeyboard(input: KeyboardRequestor): void {
    // Undefined while the setting is being read and after a failed read; a request in that time is
    // dropped, not queued.
    if (this.keyboardSetting) {
      this.keyboard?.show(input);
    }
  }

  /** It does not wait for the animation. */
  static async hideVirtualKeyboard(immediate = false): Promise<void> {
    this.keyboard?.hide(immediate);
  }

  static getKeyboardLayout(
    language: string,
    useLanguageDecimal = true,
  ): KeyboardLayout | undefined {
    return language === 'NUMPAD'
      ? findPad((useLanguageDecimal && this.experience?.keyboardLanguage) || '')
      : findLayout(language);
  }

  static updateScale(): void {
    if (this.keyboard) {
      this.keyboard.element.containerScale = ExperienceService.getInstance().scale;
    }
  }

  static translateTo(x: number, y: number, configuration?: Animation): void {
    // Null counts as left out here: both give `keyboardAnimation`.
    this.shownContainer?.translateTo(x, y, configuration ?? keyboardAnimation);
  }

  static translateBy(x: number, y: number, configuration?: Animation): void {
    this.shownContainer?.translateBy(x, y, configuration ?? keyboardAnimation);
  }

  static rotateTo(angle: number, configuration?: Animation): void {
    this.shownContainer?.rotateTo(angle, configuration ?? keyboardAnimation);
  }

  static rotateBy(angle: number, configuration?: Animation): void {
    this.shownContainer?.rotateBy(angle, configuration ?? keyboardAnimation);
  }

  static dispose(): void {
    this.keyboard?.dispose();
    // The setting goes with its keyboard, so the next one stays closed until its own reading
    // arrives.
    this.keyboard = this.keyboardSetting = undefined;
  }

  /**
   * Undefined while the keyboard is hidden, which turns the moving and turning methods into
   * no-ops.
   */
  private static get shownContainer() {
    return this.keyboard?.element.isShown ? this.keyboard.container : undefined;
  }
}
