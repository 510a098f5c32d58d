import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { LoginSessionService } from '../account/login-session-service';

/** Sends whoever is not signed in to the login screen, and remembers where they wanted to go. */
@Injectable({ providedIn: 'root' })
export class AuthGuard {
  private readonly session = inject(LoginSessionService);
  private readonly router = inject(Router);
  private readonly location = inject(Location);

  async canActivate(): Promise<boolean> {
    const { session, router } = this;
    session.isLoggedIn = await session.restoreSession();
    if (!session.isLoggedIn && !session.isPopupAlreadyDisplayed) {
      const address = this.location.path();
      // A sign-in that led back to the login screen would look like a failure.
      if (!/^\/login\b/.test(address)) {
        session.redirectUrl = address || '/';
      }
      void router.navigateByUrl('/login', { replaceUrl: true });
    }
    return session.isLoggedIn;
  }
}
