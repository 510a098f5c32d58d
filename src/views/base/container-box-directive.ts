import { Directive, Input } from '@angular/core';
import type { CssUnits } from '../../core/element-json/enumerations';
import { ExperienceService } from '../../core/experience/experience-service';
import type { ElementContainer } from '../../runtime/element/element-container';
import { scaleLength } from '../shared/scale-pipe';

/** Places and sizes the box of a container. How it is turned, faded and filtered is up to its view. */
@Directive({
  selector: '[containerBox]',
  host: {
    '[style.position]': 'containerBox.position',
    '[style.left]': 'length(containerBox.left, containerBox.leftUnit)',
    '[style.top]': 'length(containerBox.top, containerBox.topUnit)',
    '[style.right]': 'length(containerBox.right, containerBox.rightUnit)',
    '[style.bottom]': 'length(containerBox.bottom, containerBox.bottomUnit)',
    '[style.width]': 'length(containerBox.appliedWidth, containerBox.widthUnit)',
    '[style.height]': 'length(containerBox.appliedHeight, containerBox.heightUnit)',
    '[style.margin]': 'length(containerBox.margin, "px")',
    '[style.z-index]': 'containerBox.zIndex',
    '[style.pointer-events]': 'containerBox.pointerEvents',
    // What flips in begins with its back to the visitor, on top of what is still to be seen.
    '[style.backface-visibility]': 'containerBox.yRotation ? "hidden" : null',
    '[style.outline]': 'isSelected ? "1px solid #4AC2F6" : null',
  },
})
export class ContainerBoxDirective {
  @Input({ required: true }) containerBox!: ElementContainer & { yRotation?: number };
  @Input() isSelected = false;

  protected length(value: number | undefined, unit: `${CssUnits}`): string | undefined {
    return scaleLength(value, unit, ExperienceService.getInstance().scale);
  }
}
