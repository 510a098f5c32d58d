import type { Routes } from '@angular/router';

/** Each screen is loaded when it is first opened. */
export const routes: Routes = [
  {
    path: 'player',
    loadComponent: async () => (await import('./player/player-component')).PlayerComponent,
  },
  {
    path: 'dashboard',
    loadComponent: async () =>
      (await import('../screens/dashboard/dashboard-component')).DashboardComponent,
  },
  { path: '**', redirectTo: '/dashboard' },
];
