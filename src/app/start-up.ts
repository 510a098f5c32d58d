/*
 * Starts the application with its routes and its error handler. The initializer has to finish
 * before the first view is created; if it rejects, the start fails and the reason goes to the
 * console.
 */
import { ErrorHandler, provideAppInitializer } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { AppComponent } from './app-component';
import { CrashReportErrorHandler } from './crash-report-error-handler';
import { initializeApplication } from './initialize-application';
import { routes } from './routes';

bootstrapApplication(AppComponent, {
  providers: [
    provideAppInitializer(initializeApplication),
    provideRouter(routes),
    { provide: ErrorHandler, useClass: CrashReportErrorHandler },
  ],
}).catch((failure: unknown) => {
  console.error('The player could not be started.', failure);
});
