import { DestroyRef, inject, type Signal, signal } from '@angular/core';
import { SystemInfoService } from '../../core/platform/system-info-service';

/** Whether the device has a network, for as long as the component lives that asks. */
export function trackOnline(): Signal<boolean> {
  const systemInfo = SystemInfoService.getInstance();
  const isOnline = signal(navigator.onLine);
  const onOnline = () => isOnline.set(true);
  const onOffline = () => isOnline.set(false);
  systemInfo.addOnlineListener(onOnline);
  systemInfo.addOfflineListener(onOffline);
  inject(DestroyRef).onDestroy(() => {
    systemInfo.removeOnlineListener(onOnline);
    systemInfo.removeOfflineListener(onOffline);
  });
  return isOnline.asReadonly();
}
