/*
 * Asks for confirmation before the account's local data is deleted. The given function runs only
 * as the callback of the Logout action; Cancel has none. In kiosk mode the message also names the
 * end of that mode.
 */
import { EnvironmentService } from '../../core/environment/environment-service';
import { DialogService } from '../../core/errors/dialog-service';

export function confirmLogout(logout: () => void): void {
  const kioskEffect = EnvironmentService.isKiosk ? 'deactivate kiosk mode and ' : '';
  DialogService.showDialog({
    title: 'Logout',
    message:
      'Are you sure you want to logout?\n\n' +
      `Logging out will ${kioskEffect}delete all locally stored data associated with your account. ` +
      'This includes the removal of all downloaded experiences and associated Headless CMS bases.',
    actions: [
      { name: 'Logout', displayName: 'Logout', isDefaultChoice: true, callback: logout },
      { name: 'Cancel', displayName: 'Cancel' },
    ],
  });
}
