/*
 * Shows a MapCollection through a RendererMap, which draws the tiles, while an overlay component
 * places each item above them. Once the view has loaded, the renderer is made, linked to the
 * element's viewport, and given its tiles and permitted gestures. From then on, watches on the
 * element's properties pass changes to the renderer, and the end of a drawing pass moves the
 * overlays along. What is set up here hangs on the component's subscriptions, which also dispose
 * of the renderer.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  type QueryList,
  ViewChild,
  ViewChildren,
} from '@angular/core';
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import { CollectionComponent } from '../../../views/base/collection-component';
import { RegisterComponent } from '../../../views/base/component-registry';
import { NonPannableDirective } from '../../../views/gestures/non-pannable-directive';
import { isContainerInCharge } from '../../../views/shared/container-in-charge';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { ScalePipe } from '../../../views/shared/scale-pipe';
import { MapCollection } from './map-collection';
import { EMapProvider } from './map-enumerations';
import { MapItemOverlay } from './map-item-overlay';
import { RendererMap } from './renderer-map';
import { bingCultures, createBingTiles, createMapboxTiles } from './tile-sources';
import { ViewportLink } from './viewport-link';

const noMapboxToken = {
  text: 'Please add an access token. Sign up for an account at',
  address: deploymentSettings.maps.mapboxSignUp,
};
/**
 * Needs the same shape as noMapboxToken, whose type is the one that the notice getter returns.
 */
const noBingMapsKey = {
  text: 'Invalid Credentials. Sign up for a developer account at:',
  address: deploymentSettings.maps.bingSignUp,
};

@RegisterComponent({ model: MapCollection })
@Component({
  selector: 'korvel-map',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [InteractiveComponentDirective, MapItemOverlay, NonPannableDirective, ScalePipe],
  templateUrl: './map-component.html',
  styleUrl: './map-component.css',
})
export class MapComponent extends CollectionComponent<MapCollection> {
  @ViewChild('mapContainer') private mapContainer!: ElementRef<HTMLElement>;
  @ViewChildren(MapItemOverlay) private overlays!: QueryList<MapItemOverlay>;

  isContentInteractive = true;
  /**
   * Undefined before the view has loaded and again once the subscriptions have ended, so the
   * overlays have to cope without it.
   */
  protected rendererMap: RendererMap | undefined;

  #bingMapsCulture = 'en-US';

  /** Shown while the player's own credentials are in use. */
  protected get notice(): typeof noMapboxToken | null {
    // The credential of the chosen provider decides; one for the other provider has no effect. An
    // empty text counts as none.
    const { mapProvider, bingMapsKey, mapboxToken } = this.element;
    if (mapProvider === EMapProvider.Bing) {
      return bingMapsKey ? null : noBingMapsKey;
    }
    return mapboxToken ? null : noMapboxToken;
  }

  protected override initializeComponentAfterLoad(): void {
    super.initializeComponentAfterLoad();
    const { element, subscriptions } = this;
    const renderer = new RendererMap(this.mapContainer.nativeElement);
    this.rendererMap = renderer;
    subscriptions.add(() => {
      renderer.dispose();
      this.rendererMap = undefined;
    });
    // Not kept in a field: the link does its work through the element, the renderer and the
    // subscriptions handed to it.
    new ViewportLink(element, renderer, subscriptions, this.experienceService);
    // Reads the query list at the time of drawing, so items that were added later are placed as
    // well.
    renderer.onDrawn(() => this.overlays.forEach((overlay) => overlay.updateOverlayPosition()));
    this.#followTiles(renderer);
    this.#followInteractions(renderer);
    // Comes last, so that bindings in the template see the rendererMap assigned above.
    this.changeDetector.detectChanges();
  }

  #followTiles(renderer: RendererMap): void {
    const { element, subscriptions } = this;
    const isBing = () => element.mapProvider === EMapProvider.Bing;
    const updateTiles = () => {
      renderer.setTiles(
        isBing() ? createBingTiles(element, this.#bingMapsCulture) : createMapboxTiles(element),
      );
    };
    for (const name of ['mapProvider', 'bingMapsKey', 'mapboxToken', 'mapboxStyleUrl']) {
      subscriptions.watch(element, name, updateTiles);
    }
    // With Mapbox and no token of its own, the map keeps its present tiles when the mode changes.
    // The new mode takes effect once a token arrives, as the watch above then builds the tiles
    // anew.
    subscriptions.watch(element, 'displayMode', () => {
      if (isBing() || element.mapboxToken) {
        updateTiles();
      }
    });
    subscriptions.watch(element, 'language', () => {
      // The culture is updated first, even under Mapbox. With the operands swapped, a language
      // chosen there would be missed on a later change to Bing.
      if (this.#updateMapCulture() && isBing()) {
        updateTiles();
      }
    });
    // Has to precede the first tiles, or a French map would first ask Bing for 'en-US'.
    this.#updateMapCulture();
    updateTiles();
  }

  /** Whether it has changed. */
  #updateMapCulture(): boolean {
    const before = this.#bingMapsCulture;
    // A language without an entry in the table keeps the former culture, which counts as no
    // change.
    this.#bingMapsCulture = bingCultures.get(this.element.language) ?? before;
    return this.#bingMapsCulture !== before;
  }

  #followInteractions(renderer: RendererMap): void {
    const { element, subscriptions } = this;
    const update = () => {
      // A container in charge of its content takes both panning and zooming away from the map,
      // whatever the element allows.
      const isInteractive = !isContainerInCharge(element.container?.containerContentRelation);
      renderer.allow('pan', isInteractive && element.allowScroll);
      renderer.allow('zoom', isInteractive && element.allowZoom);
      renderer.allow('doubleTap', element.doubleTapToZoom);
    };
    for (const name of ['allowScroll', 'allowZoom', 'doubleTapToZoom']) {
      subscriptions.watch(element, name, update);
    }
    if (element.container) {
      subscriptions.watch(element.container, 'containerContentRelation', update);
    }
    update();
  }
}
