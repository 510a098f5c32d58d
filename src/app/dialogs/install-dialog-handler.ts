import { DestroyRef, inject, Injector, PendingTasks } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { DialogService } from '../../core/errors/dialog-service';
import { LoggerService } from '../../core/logging/logger-service';
import type { openDialog } from './open-dialog';

/** The time that an experience has for its first scene, before other code is fetched. */
const headStart = 10_000;

/**
 * The dialogs' code is kept off the way to the first scene. It is fetched soon after, and not only when
 * it is needed: by then the network may be what has failed.
 */
export function installDialogHandler(): void {
  const injector = inject(Injector);
  const pendingTasks = inject(PendingTasks);
  // One promise for all requests keeps them in their order.
  let loading: Promise<{ openDialog: typeof openDialog } | undefined> | undefined;
  const getDialogs = () =>
    (loading ??= import('./open-dialog').catch((failure: unknown) => {
      loading = undefined;
      LoggerService.error('player', 'Fail to load the dialogs.', failure);
      return undefined;
    }));

  DialogService.dialogHandler = (request) => {
    pendingTasks.run(async () => {
      const dialogs = await getDialogs();
      if (dialogs && !request.signal?.aborted) {
        dialogs.openDialog(injector, request);
      } else {
        request.onClose?.();
      }
    });
  };

  let timer: ReturnType<typeof setTimeout> | undefined;
  const navigations = inject(Router).events.subscribe((event) => {
    if (event instanceof NavigationEnd && !loading) {
      const delay = event.urlAfterRedirects.startsWith('/player') ? headStart : 0;
      clearTimeout(timer);
      timer = setTimeout(() => void getDialogs(), delay);
    }
  });
  inject(DestroyRef).onDestroy(() => {
    navigations.unsubscribe();
    clearTimeout(timer);
  });
}
