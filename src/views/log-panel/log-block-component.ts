import {
  ChangeDetectorRef,
  Component,
  ElementRef,
  inject,
  input,
  type OnDestroy,
  type OnInit,
} from '@angular/core';
import type { LogLine } from './logs-data-source';

/** Of a line that needs no second row, in pixels. */
const estimatedLineHeight = 23;

/**
 * Some neighbouring lines of the log. Far from the visible part of the list they are an empty box of
 * their height, so that thousands of lines of any length cost the page a few dozen rows.
 */
@Component({
  selector: 'korvel-log-block',
  template: `
    @if (isInView) {
      @for (line of lines(); track $index) {
        <div class="log" [class]="line.level">
          <span>[{{ line.formattedDate }}]</span>
          <span>[{{ line.session }}]</span>
          <span>[{{ line.origin }}]</span>
          <span class="message">{{ line.formattedMessage }}</span>
        </div>
      }
    } @else {
      <div [style.height.px]="lines().length * lineHeight"></div>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .log {
      padding: 2px 12px;
      border-bottom: 1px solid silver;
      color: black;
      font: 13px/18px monospace;
      overflow-wrap: anywhere;
    }
    span {
      margin-right: 6px;
    }
    .message {
      white-space: pre-wrap;
    }
    .error {
      background: #fff0f0;
      color: red;
    }
    .warning {
      background: lightyellow;
    }
  `,
})
export class LogBlockComponent implements OnInit, OnDestroy {
  readonly lines = input.required<readonly LogLine[]>();
  readonly scroller = input.required<HTMLElement>();

  protected isInView = false;
  protected lineHeight = estimatedLineHeight;

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private observer?: IntersectionObserver;

  ngOnInit(): void {
    this.observer = new IntersectionObserver(
      (changes) => this.setInView(changes[changes.length - 1].isIntersecting),
      { root: this.scroller(), rootMargin: '100% 0px' },
    );
    this.observer.observe(this.host);
  }

  ngOnDestroy(): void {
    this.observer?.disconnect();
  }

  private setInView(isInView: boolean): void {
    if (isInView === this.isInView) {
      return;
    }
    if (!isInView) {
      // In a closed panel nothing has a height.
      this.lineHeight = this.host.offsetHeight / this.lines().length || this.lineHeight;
    }
    this.isInView = isInView;
    this.changeDetector.detectChanges();
  }
}
