import { TestBed } from '@angular/core/testing';
import { PhoneShell } from '../../app/platforms/phone/phone-shell';
import { Platform } from '../../core/platform/platform';
import { useDevice } from '../../testing/stand-ins/device';
import { ScreenPanelComponent } from './screen-panel-component';

it.each([
  [Platform.Desktop, 'button', 1],
  [Platform.Desktop, 'input', 0],
  [Platform.Desktop, 'textarea', 0],
  [Platform.Web, 'button', 0],
])('on %s, Escape with the focus on a %s asks %i times to close', (platform, tag, times) => {
  useDevice(platform);
  const panel = TestBed.createComponent(ScreenPanelComponent);
  const close = vi.fn();
  panel.componentInstance.closeRequested.subscribe(close);
  const control = (panel.nativeElement as HTMLElement).appendChild(document.createElement(tag));
  control.focus();
  control.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  expect(close).toHaveBeenCalledTimes(times);
});

it("minimises the player at Android's back button, as long as it is shown", () => {
  useDevice(Platform.Android);
  const listeners = new Set<() => void>();
  const minimizeApp = vi.fn(() => Promise.resolve());
  PhoneShell.application = {
    addListener: (_event, listener) => listeners.add(listener),
    removeAllListeners: () => listeners.clear(),
    minimizeApp,
    exitApp: vi.fn(),
  };
  const panel = TestBed.createComponent(ScreenPanelComponent);
  listeners.forEach((listener) => listener());
  expect(minimizeApp).toHaveBeenCalledOnce();
  panel.destroy();
  expect(listeners.size).toBe(0);
});
