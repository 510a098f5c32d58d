/*
 * Shows the stored log as blocks of neighbouring lines and keeps the list at its end while
 * somebody follows it. The data source polls from construction on, even while the panel is closed,
 * and the lists it emits are cut into blocks and drawn by an explicit detectChanges. A single
 * timer does the scrolling: opening the panel or coming to rest at the bottom starts it, and
 * closing or destroying the panel stops it.
 */
import {
  ChangeDetectorRef,
  Component,
  type ElementRef,
  inject,
  type OnDestroy,
  viewChild,
} from '@angular/core';
import { skip } from 'rxjs';
import { DiagnosticService } from '../../core/diagnostics/diagnostic-service';
import { LoggerService } from '../../core/logging/logger-service';
import { DatabaseService } from '../../core/storage/database-service';
import { LogBlockComponent } from './log-block-component';
import { type LogLine, LogsDataSource } from './logs-data-source';

const autoscrollPeriod = 500;
/**
 * Also the divisor that turns identifiers into block keys: 25 to 49 make up block 1.
 */
const linesPerBlock = 25;

/** Shows the player's log in a corner of the screen. It refreshes itself: the player screen doesn't. */
@Component({
  selector: 'korvel-logger',
  imports: [LogBlockComponent],
  templateUrl: './logger-component.html',
  styleUrl: './logger-component.css',
})
export class LoggerComponent implements OnDestroy {
  protected panelOpenState: 'closed' | 'opened' = 'closed';
  protected blocks: [number, LogLine[]][] = [];

  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  private readonly logsDataSource = new LogsDataSource();
  private autoscrollTimer?: ReturnType<typeof setInterval>;

  /**
   * Stands below the change detector and the data source because field initializers run in order
   * and this one uses both.
   */
  private readonly subscription = this.logsDataSource
    .connect()
    // The empty list of the beginning comes before there is a view to refresh.
    .pipe(skip(1))
    .subscribe((lines) => {
      this.blocks = toBlocks(lines);
      this.changeDetector.detectChanges();
    });

  ngOnDestroy(): void {
    this.subscription.unsubscribe();
    // Unsubscribing alone would leave the source's interval reading the database.
    this.logsDataSource.disconnect();
    this.stopAutoscroll();
  }

  protected panelOpened(): void {
    this.panelOpenState = 'opened';
    this.changeDetector.detectChanges();
    this.startAutoscroll();
  }

  protected panelClosed(): void {
    this.panelOpenState = 'closed';
    this.changeDetector.detectChanges();
    this.stopAutoscroll();
  }

  protected async sendDiagnostic(): Promise<void> {
    await DiagnosticService.sendDiagnostic();
  }

  protected async clearLogs(): Promise<void> {
    try {
      // The table goes first: if that fails, the lines stay on show, as they are still stored. The
      // other way round, a poll in between could bring them back.
      await DatabaseService.logsDB.logs.clear();
      this.logsDataSource.clearLogs();
    } catch (failure) {
      LoggerService.error('player', 'Fail to clear logs.', failure);
    }
  }

  protected onScrollEnd(): void {
    // With a scrollTop of 1199.5, a height of 1500 and 300 of it visible, 1200 >= 1200 counts as
    // the bottom.
    const { scrollTop, scrollHeight, clientHeight } = this.scroller().nativeElement;
    // Only the first of the three has fractions.
    const isAtBottom = Math.ceil(scrollTop) >= scrollHeight - clientHeight;
    // A list without layout measures 0 in all three, which would pass for the bottom, so the state
    // of the panel is asked too.
    if (isAtBottom && this.panelOpenState === 'opened') {
      this.startAutoscroll();
    }
  }

  protected stopAutoscroll(): void {
    if (this.autoscrollTimer !== undefined) {
      console.log('disable autoscroll');
      clearInterval(this.autoscrollTimer);
      this.autoscrollTimer = undefined;
    }
  }

  private startAutoscroll(): void {
    if (this.autoscrollTimer === undefined) {
      console.log('Enable autoscroll');
      const list = this.scroller().nativeElement;
      // The height is read at each tick, since new lines and newly drawn blocks change it.
      this.autoscrollTimer = setInterval(
        () => list.scrollTo(0, list.scrollHeight),
        autoscrollPeriod,
      );
    }
  }
}

/** By identifier, so that a line stays in its block when older ones go. */
function toBlocks(lines: readonly LogLine[]): [number, LogLine[]][] {
  // A Map keeps the order of insertion, so lines sorted by identifier give blocks from the oldest
  // to the newest. Identifier 49 goes to block 1 and 50 to block 2, however many lines before them
  // are gone.
  const blocks = new Map<number, LogLine[]>();
  for (const line of lines) {
    const key = Math.floor(line.id / linesPerBlock);
    const block = blocks.get(key) ?? [];
    block.push(line);
    blocks.set(key, block);
  }
  return [...blocks];
}
