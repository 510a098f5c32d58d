import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { ExperienceService } from '../../core/experience/experience-service';

/** Shows how much of a content is in sight, and which part. It takes no input. */
@Component({
  selector: 'korvel-scrollbar',
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (orientation === 'Horizontal' || orientation === 'Vertical') {
      <div
        [class]="orientation === 'Vertical' ? 'verticalScrollbar' : 'horizontalScrollbar'"
        [style.--margin]="getMargin()"
        [style.--share]="getThumbPercentageSize()"
        [style.--progress]="getProgress()"
      >
        <div class="background"><div class="thumb"></div></div>
      </div>
    }
  `,
  styleUrl: './scrollbar-component.css',
})
export class ScrollbarComponent {
  /** The three lengths are in one unit. */
  @Input() maxScrollOffset = 0;
  @Input() scrollOffset = 0;
  @Input() viewportSize = 0;
  /** Any other than "Horizontal" and "Vertical" draws nothing. */
  @Input() orientation = 'Horizontal';
  @Input() isText = false;

  protected getThumbPercentageSize(): number {
    return this.viewportSize / (this.maxScrollOffset + this.viewportSize) || 1;
  }

  protected getProgress(): number {
    return this.maxScrollOffset > 0 ? this.scrollOffset / this.maxScrollOffset : 0;
  }

  protected getMargin(): string {
    return `${this.isText ? 5 * ExperienceService.getInstance().scale : 8}px`;
  }
}
