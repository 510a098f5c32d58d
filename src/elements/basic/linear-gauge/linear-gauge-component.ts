/*
 * Draws a gauge as two pictures stacked on each other, the full one clipped so that the empty one
 * shows through. The direction selects a layout, which gives the axis for sizing and the edge to
 * cut; the value's place in its range gives how much to cut. Both are computed from the element on
 * each read.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { SafePipe } from '../../../views/shared/safe-pipe';
import { ScalePipe } from '../../../views/shared/scale-pipe';
import { EGaugeDirectionMode, LinearGauge } from './linear-gauge';

interface Layout {
  /**
   * Used as the class of the container: horizontal pictures take its full height, vertical ones
   * its full width.
   */
  axis: 'horizontal' | 'vertical';
  /** Takes this share away from the end that fills last. */
  cut(share: string): string;
}

const { LeftToRight, RightToLeft, TopToBottom, BottomToTop } = EGaugeDirectionMode;
/**
 * CSS inset takes top, right, bottom, left. Filling from left to right cuts on the right, so the
 * default gauge gives inset(0 70% 0 0).
 */
const layouts = new Map<EGaugeDirectionMode, Layout>([
  [LeftToRight, { axis: 'horizontal', cut: (share) => `inset(0 ${share} 0 0)` }],
  [RightToLeft, { axis: 'horizontal', cut: (share) => `inset(0 0 0 ${share})` }],
  [TopToBottom, { axis: 'vertical', cut: (share) => `inset(0 0 ${share} 0)` }],
  [BottomToTop, { axis: 'vertical', cut: (share) => `inset(${share} 0 0 0)` }],
]);

@RegisterComponent({ model: LinearGauge })
@Component({
  selector: 'korvel-linear-gauge',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [SafePipe, ScalePipe],
  template: `
    <div
      class="gauge-container"
      [class]="layout?.axis"
      [style.height]="element.container?.height | scale: 'px' : experienceService.scale"
    >
      <img
        class="gauge-empty"
        alt=""
        draggable="false"
        [src]="element.emptyImage | safe: 'resourceUrl'"
      />
      <img
        class="gauge-full"
        alt=""
        draggable="false"
        [src]="element.fullImage | safe: 'resourceUrl'"
        [style.clip-path]="clip"
        [style.-webkit-clip-path]="clip"
      />
    </div>
  `,
  styles: `
    .gauge-container {
      position: relative;
    }

    img {
      position: absolute;
      max-width: 100%;
      max-height: 100%;
      object-fit: contain;
      object-position: left;
    }

    .horizontal img {
      height: 100%;
    }

    .vertical img {
      width: 100%;
    }

    .gauge-full {
      transition: clip-path 0.2s ease-out;
    }
  `,
})
export class LinearGaugeComponent extends AssetComponentBase<LinearGauge> {
  protected get layout(): Layout | undefined {
    // Undefined for a direction that has no entry; the full picture is then left unclipped.
    return layouts.get(this.element.direction);
  }

  /** None when the gauge has no range. */
  protected get clip(): string | undefined {
    const { value, emptyValue, fullValue } = this.element;
    // The value of one percent, negative when the gauge runs backwards: from 100 to 0 it is -1, so
    // a value of 30 is 70 percent full.
    const step = (fullValue - emptyValue) / 100;
    // A value of 30 in 0 to 100 hides 70 percent. Values past the full end go negative, as 120
    // gives -20, which cuts nothing from the picture.
    const hidden = 100 - (value - emptyValue) / step;
    // With equal ends the step is 0 and the division gives an infinity or NaN; neither may reach
    // the CSS.
    return Number.isFinite(hidden) ? this.layout?.cut(`${hidden}%`) : undefined;
  }
}
