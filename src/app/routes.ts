import type { Routes } from '@angular/router';
import { guardScreen } from './guards/guard-screen';
import { loadPlayerScreen } from './player/player-code';

/** Each screen is loaded when it is first opened. */
export const routes: Routes = [
  {
    path: 'login',
    loadComponent: async () => (await import('../screens/login/login-component')).LoginComponent,
  },
  {
    path: 'player',
    canActivate: [guardScreen],
    // Another query is another experience, or the end of play mode, which needed no account.
    runGuardsAndResolvers: 'paramsOrQueryParamsChange',
    loadComponent: loadPlayerScreen,
  },
  {
    path: 'dashboard',
    canActivate: [guardScreen],
    loadComponent: async () =>
      (await import('../screens/dashboard/dashboard-component')).DashboardComponent,
  },
  { path: '**', redirectTo: '/dashboard' },
];
