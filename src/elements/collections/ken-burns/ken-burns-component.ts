/*
 * Shows a slide show by drawing the one or two items that its SlideProjector holds, rather than
 * all visible items. Once loaded, it creates the projector, ties it to the selected position and
 * to the autoscroll's state, sets the autoscroll up and cuts to the selected item. From then on a
 * changed position causes a fade, and a changed list of items a cut. Leaving the view undoes the
 * ties and ends the running movement.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { CollectionComponent } from '../../../views/base/collection-component';
import { RegisterComponent } from '../../../views/base/component-registry';
import { ItemStack } from '../../../views/layer/item-stack';
import { KenBurnsCollection } from './ken-burns-collection';
import { KenBurnsItemContainerComponent } from './ken-burns-item-container-component';
import { SlideProjector } from './slide-projector';

@RegisterComponent({ model: KenBurnsCollection })
@Component({
  selector: 'korvel-ken-burns',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [KenBurnsItemContainerComponent],
  template: `
    <div class="kenBurns">
      @for (item of items; track item.korvelId) {
        <korvel-ken-burns-container class="item" [element]="item" />
      }
    </div>
  `,
  styles: `
    .kenBurns {
      position: relative;
      height: 100%;
      overflow: hidden;
      overflow: clip;
      isolation: isolate;
      pointer-events: none;
    }
  `,
})
export class KenBurnsComponent extends CollectionComponent<KenBurnsCollection> {
  readonly #stack = new ItemStack();
  #projector: SlideProjector | undefined;

  /**
   * Empty until the projector exists, so the template can be drawn before loading is over.
   */
  protected get items(): readonly KorvelElement[] {
    return this.#stack.arrange(this.#projector?.items ?? []);
  }

  protected override initializeComponentAfterLoad(): void {
    super.initializeComponentAfterLoad();
    const { element: show, subscriptions } = this;
    const projector = (this.#projector = new SlideProjector(show));
    subscriptions.watch(show, '_currentPointedIndex', () => projector.fadeToSelected());
    // The transform contains offsets multiplied by the scale of the experience. That scale is not
    // among the inputs that recompute it, so a resize has to ask for it.
    subscriptions.listen(window, 'resize', () => {
      projector.items.forEach((item) => item.containerAsAny?.computeTransform());
    });
    // The same function object has to be given when unsubscribing, which holds because
    // followAutoscroll is a field and not a method.
    show.subscribeToAutoscrollStateChangedEvent(projector.followAutoscroll);
    subscriptions.add(() => {
      show.unsubscribeFromAutoscrollStateChangedEvent(projector.followAutoscroll);
      projector.end();
      // The next view of a slide show that has moved is there before this one goes.
      if (!show.snapshotableComponent) {
        show.autoscroll = false;
      }
    });
    // Comes before cut(), which refreshes the autoscroll and should find these settings in place.
    this.#overridePropertiesDefaultValues();
    projector.cut();
    this.changeDetector.detectChanges();
  }

  protected override onCollectionVisibleItemsChanged(): void {
    super.onCollectionVisibleItemsChanged();
    this.#projector?.cut();
  }

  /** A slide show always runs by itself, whatever the experience has stored. */
  #overridePropertiesDefaultValues(): void {
    const { element: show } = this;
    show.allowInteractionWithItems = false;
    show.autoscrollFirstTimeDelay = 0;
    show.autoscrollItemDuration = show.displayDuration.totalSeconds;
    show.autoscrollAutoplayMedia = false;
    show.autoscrollAutoplayMediaTypes = ['Video', 'MeshModel', 'YouTube', 'Ken Burns Effect'];
    show.autoscrollAfterInteractionDelay = 2;
    show.autoscroll = true;
  }
}
