/*
 * Turns an experience configuration into a shown element tree, through an asynchronous load that a
 * newer configuration or the destruction of the view can give up. Setting the configuration first
 * unloads the previous tree, then starts a load that imports modules, builds the tree, waits for
 * the fonts and only then hands the tree to `element`. A counter shared by unloading and loading
 * decides whether a resumed load may still touch the view. Scaling works on the built tree, so it
 * already applies while the fonts are loading.
 */
import { ChangeDetectionStrategy, Component, Input, output } from '@angular/core';
import type { ExperienceConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { StyleService } from '../../core/page/style-service';
import { GarbageCollectorEngine } from '../../core/pipeline/garbage-collector-engine';
import { Pipeline } from '../../core/pipeline/pipeline';
import { RenderEngine } from '../../core/pipeline/render-engine';
import { FontService } from '../../loading/fonts/font-service';
import { importPlugins } from '../../plugins/import-plugins';
import { ElementManager } from '../../runtime/element/element-manager';
import type { Experience } from '../../runtime/experience/experience';
import type { ExperienceContainer } from '../../runtime/experience/experience-container';
import type { Scene } from '../../runtime/experience/scene';
import { SerializationService } from '../../runtime/serialization/serialization-service';
import { AssetComponentBase } from '../base/asset-component-base';
import { ElementContainerComponent } from '../base/element-container-component';
import { followItemTouches } from '../base/item-touches';
import { PressedPointers } from '../gestures/pressed-pointers';
import { clickWithEachFinger } from '../gestures/presses';
import { closeMenuOfRestingFinger } from '../gestures/resting-finger';
import { preventUnseenFlings } from '../gestures/unseen-fling';
import '../group/group-component';
import '../layer/layer-component';
import { BackgroundComponent } from '../scene/background-component';
import '../scene/scene-component';
import { ScalePipe } from '../shared/scale-pipe';
import { useCachedAddresses } from './cached-addresses';
import { importAssetsAndCollections } from './view-modules';

/** Builds the element tree of a converted experience, shows it, and deletes it when it goes. */
@Component({
  selector: 'korvel-experience',
  imports: [BackgroundComponent, ElementContainerComponent, ScalePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  templateUrl: './experience-component.html',
  styleUrl: './experience-component.css',
})
export class ExperienceComponent extends AssetComponentBase<Experience | undefined> {
  readonly experienceLoaded = output<Experience>();
  /**
   * Not raised for a load that was given up in the meantime.
   */
  readonly error = output<unknown>();

  #configuration: ExperienceConfiguration | undefined;
  /** Built, but not shown before its fonts are there. */
  #tree: Experience | undefined;
  /** Counts the loads, so that one that was given up can tell. */
  #latestLoad = 0;
  readonly #styleService = new StyleService();
  /**
   * One function object for the whole life of the view, since removing a listener takes the same
   * reference that was added.
   */
  readonly #onResize = () => this.updateExperienceScaleAndPosition();

  get configuration(): ExperienceConfiguration | undefined {
    return this.#configuration;
  }

  @Input()
  set configuration(configuration: ExperienceConfiguration | undefined) {
    // Must run before the new configuration is stored: unloading looks at the old one to tell
    // whether there are fonts and a style to remove. On the first assignment there is none, so
    // both are left alone.
    this.#unload();
    this.#configuration = configuration;
    if (configuration) {
      // A setter cannot await. Failures are caught inside and reach `error`.
      void this.#loadExperience(configuration);
    }
  }

  override ngAfterViewInit(): void {
    super.ngAfterViewInit();
    // Before any asset listens: they read the new scale in their own listeners.
    window.addEventListener('resize', this.#onResize);
    this.updateExperienceScaleAndPosition();
  }

  override ngOnDestroy(): void {
    window.removeEventListener('resize', this.#onResize);
    this.#unload();
    super.ngOnDestroy();
  }

  /**
   * Works without a tree too: then only the change detection and the centring run, as in
   * `ngAfterViewInit` when nothing is built yet.
   */
  updateExperienceScaleAndPosition(): void {
    if (this.#tree) {
      this.experienceService.updateExperienceScale(this.#tree);
    }
    this.changeDetector.detectChanges();
    this.experienceService.centerExperience();
  }

  protected override followElement(experience: Experience): void {
    const container = experience.container as ExperienceContainer;
    const reportActivity = (event: PointerEvent) => {
      // Read at every event rather than once, so activity counts only while the container is
      // shown, although the pointers are followed all the time.
      if (container.isShown.resultingValue) {
        container.activityDetected('user', event);
      }
    };
    const pointers = new PressedPointers(reportActivity, reportActivity);
    const host = this.elementReference.nativeElement;
    const onPress = (event: PointerEvent) => {
      // The host itself is hit only in the margins around the experience.
      if (event.target !== host) {
        pointers.add(event);
        reportActivity(event);
      }
    };
    // Movable items and bars keep their presses to themselves, and may be gone before the release.
    this.subscriptions.listen(host, 'pointerdown', onPress, { capture: true });
    this.subscriptions.add(() => pointers.clear());
    clickWithEachFinger(this.subscriptions);
    preventUnseenFlings(host, this.subscriptions);
    closeMenuOfRestingFinger(host, this.subscriptions);
    followItemTouches(host, this.subscriptions);
  }

  protected designLength(side: 'width' | 'height'): number {
    // A side that is not configured gives NaN, not 0.
    return Number(this.configuration?.container?.[side]);
  }

  protected listDisplayedScenes({ scenes, currentScene }: Experience): Scene[] {
    // An only scene is listed even when it is not the current one. With several, a scene A that is
    // still animating while B is current gives both, in the order of `scenes`.
    return scenes.filter(
      (scene) => scenes.length === 1 || scene === currentScene || scene.isAnimating,
    );
  }

  async #loadExperience(configuration: ExperienceConfiguration): Promise<void> {
    // Taken after the setter's unload has raised the counter. If this load holds 3 and another
    // configuration arrives during an await, the counter becomes 4 and `isGivenUp` stays true from
    // then on.
    const load = this.#latestLoad;
    const isGivenUp = () => load !== this.#latestLoad;
    try {
      if (EnvironmentService.isCachingOnFileSystem()) {
        await useCachedAddresses(configuration);
      }
      if (isGivenUp()) {
        return;
      }

      LoggerService.debug(LogLevel.Info, 'player', 'importing plugins');
      await importPlugins(configuration);
      await importAssetsAndCollections(configuration);
      // The last check before the page's shared services are touched. From here to the next await
      // nothing can interrupt, so no other load comes between cleaning, building and storing the
      // tree.
      if (isGivenUp()) {
        return;
      }

      LoggerService.debug(LogLevel.Info, 'player', 'Deserializing experience');
      // What is left of an earlier tree must not be disposed of while this one uses the page's services.
      GarbageCollectorEngine.clean();
      // Elements may need the scale while they are built.
      this.experienceService.fitToPage(configuration);
      const experience = SerializationService.deserialize(configuration);
      // Stored before the fonts are awaited, so that an unload in the meantime finds the tree and
      // deletes it. The scaling below reads it from here as well.
      this.#tree = experience;
      this.updateExperienceScaleAndPosition();

      LoggerService.debug(LogLevel.Info, 'player', 'Load experience fonts');
      await FontService.loadFontFromNewJson(configuration);
      if (isGivenUp()) {
        return;
      }

      this.element = experience;
      if (experience.style) {
        LoggerService.debug(LogLevel.Info, 'player', 'Set experience style');
        this.#styleService.setStyle(experience.style);
      }
      this.experienceLoaded.emit(experience);
      RenderEngine.forceFullUpdate();
    } catch (failure) {
      // The failure of a load that was given up is dropped: it no longer concerns what the view
      // shows.
      if (!isGivenUp()) {
        LoggerService.debug(LogLevel.Error, 'player', 'Fail to load experience', failure);
        // `element` is set only once the fonts are there. An earlier failure therefore removes the
        // tree that was never shown, while a later one leaves the shown experience in place.
        if (!this.element) {
          // Its timers and sounds would go on behind the message.
          this.#unload();
          Pipeline.start();
        }
        this.error.emit(failure);
      }
    }
  }

  #unload(): void {
    this.#latestLoad++;
    // Makes any load that is still waiting stop at its next check. The element then leaves the
    // view before its tree is deleted.
    this.element = undefined;
    ElementManager.deleteElement(this.#tree);
    this.#tree = undefined;
    if (this.#configuration) {
      FontService.unloadAllFonts();
      this.#styleService.clearStyle();
    }
  }
}
