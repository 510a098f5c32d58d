import type { ErrorHandler } from '@angular/core';
import { CrashReportService } from '../core/diagnostics/crash-report-service';

/** What nobody has caught in a view is reported, and printed. */
export class CrashReportErrorHandler implements ErrorHandler {
  handleError(error: unknown): void {
    CrashReportService.notify(error);
    console.error(error);
  }
}
