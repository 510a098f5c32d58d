import {
  captureException,
  captureMessage,
  init,
  setTags,
  setUser,
  type SeverityLevel,
} from '@sentry/browser';
import type { CrashReportClient } from '../core/diagnostics/crash-report-service';
import type { CrashReportOptions } from './crash-reporting';

export function startCrashReportClient(options: CrashReportOptions): CrashReportClient {
  init(options);
  return {
    setTags,
    setUser,
    clearUser: () => {
      setUser(null);
    },
    captureException: (error, level) => {
      captureException(error, { level });
    },
    captureMessage: (text, level: SeverityLevel) => {
      captureMessage(text, level);
    },
  };
}
