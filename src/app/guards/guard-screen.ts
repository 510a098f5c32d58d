import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { finishUpdates } from '../../loading/download/arrived-updates';
import { LoginSessionService } from '../account/login-session-service';
import { AuthGuard } from './auth-guard';
import { LaunchPreferenceGuard } from './launch-preference-guard';

/** One guard for both, since a page on which nobody is signed in must not begin a launch. */
export const guardScreen: CanActivateFn = async (route) => {
  const authGuard = inject(AuthGuard);
  const launchGuard = inject(LaunchPreferenceGuard);
  const isPlayer = route.routeConfig?.path === 'player';
  const query = new URLSearchParams(inject(Router).currentNavigation()?.initialUrl.queryParams);

  if (isPlayer && 'scrivel' in route.queryParams) {
    // An author needs no account, and plays only what her own machine serves. With one, cloud assets work.
    void inject(LoginSessionService).restoreSession();
    launchGuard.decideAgainstLaunch();
    return true;
  }
  if (!(await authGuard.canActivate())) {
    return false;
  }
  if (!isPlayer) {
    await finishUpdates();
  }
  return launchGuard.canActivate({ isPlayer, query });
};
