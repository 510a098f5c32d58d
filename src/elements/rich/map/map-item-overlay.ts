/*
 * Places one item of the map above the tiles, with its centre on its coordinate. The renderer
 * turns the coordinate into a pixel, and the overlay writes that straight to the style of its box,
 * either when the map has drawn or when the item's place or transform changes. A click opens the
 * item through the parent map, if that allows it.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { LoggerService } from '../../../core/logging/logger-service';
import { ContainerBoxDirective } from '../../../views/base/container-box-directive';
import { ElementContainerComponent } from '../../../views/base/element-container-component';
import { ElementContentDirective } from '../../../views/base/element-content-directive';
import type { MapCollection } from './map-collection';
import type { MapItemContainer } from './map-item-container';
import type { RendererMap } from './renderer-map';

/** An item, centred on its coordinate. */
@Component({
  selector: 'korvel-map-container',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ContainerBoxDirective, ElementContentDirective],
  template: `
    @if (mapItemContainer; as box) {
      <div
        #container
        class="genericContainerForAll"
        [containerBox]="box"
        [isSelected]="isSelected"
        [style.display]="box.isShown.resultingValue ? null : 'none'"
        [style.opacity]="box.appliedOpacity"
        [style.filter]="element.containerAsAny.filter"
        [style.transform-origin]="box.transformOrigin"
        [style.transition]="box.transition"
      >
        <ng-container [elementContent]="element" />
      </div>
    }
  `,
  styles: `
    /* Out of sight until the map is drawn. */
    div {
      top: 0;
      left: 0;
      transform: translate(-100000px);
    }
  `,
})
export class MapItemOverlay extends ElementContainerComponent {
  @Input() rendererMap: RendererMap | undefined;

  protected get mapItemContainer(): MapItemContainer | null {
    return this.element.container as MapItemContainer | null;
  }

  /**
   * Runs for every item in every frame of a move, so it refreshes no view. It alone writes the transform:
   * a variable for the place would have the styles of all that is in the item computed again.
   */
  updateOverlayPosition(): void {
    const box = this.mapItemContainer;
    // An item without coordinates is placed at longitude 0, latitude 0.
    const pixel = this.rendererMap?.getPixel([
      box?.longitude?.value ?? 0,
      box?.latitude?.value ?? 0,
    ]);
    // While there is no renderer, pixel or box, the transform stays as it is, and a new item
    // remains out of sight.
    if (pixel && this.container) {
      // The second translate moves the box back by half its own size, which puts its centre on the
      // pixel. The item's own transform has to come last: a scale of 2 put first would double the
      // distances too, and a pixel of 100 would land at 200.
      const place = `translate(${pixel[0]}px, ${pixel[1]}px) translate(-50%, -50%)`;
      this.container.style.transform = `${place} ${box?.transform ?? ''}`;
    }
  }

  override onClicked({ clientX, clientY }: MouseEvent): void {
    // The click is given in screen pixels, while openElement gets a position in the experience,
    // hence the conversion.
    const map = this.element.parent as MapCollection | null;
    if (map?.isTapToOpenEnabled) {
      const { x, y } = this.experienceService.convertScreenPositionToExperiencePosition(
        clientX,
        clientY,
      );
      // Nothing awaits the opening, so a failure is logged here and does not become an unhandled
      // rejection.
      map.openElement(this.element, x, y, 0).catch((failure: unknown) => {
        LoggerService.error('player', `Fail to open '${this.element.name}'.`, failure);
      });
    }
  }

  protected override followElement(): void {
    for (const name of ['longitude', 'latitude', 'transform']) {
      this.subscriptions.watch(this.mapItemContainer as MapItemContainer, name, () =>
        this.updateOverlayPosition(),
      );
    }
    // Places the item at once, as the map may be at rest and not draw again soon.
    this.updateOverlayPosition();
  }
}
