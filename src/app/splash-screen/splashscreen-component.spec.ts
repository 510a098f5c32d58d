/*
 * Plays presses and pauses on the bypass zone under a test clock, then checks whether the launch
 * preference was bypassed and the dashboard opened. In each row a text is an event to dispatch and
 * a number is the time to let pass, in milliseconds.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { vi } from 'vitest';
import { SettingsService } from '../../core/settings/settings-service';
import { useDevice } from '../../testing/stand-ins/device';
import { TestClock } from '../../testing/test-clock';
import { SplashscreenComponent } from './splashscreen-component';

afterEach(() => {
  SettingsService.bypassLaunchPreference = false;
});

// In the last row the press would count at 2500 + 1000 = 3500, but the screen goes at 3000 and
// ends it.
it.each([
  ['a press that is held', ['mousedown', 1000], true],
  ['a click', ['mousedown', 500, 'mouseup', 1000], false],
  ['a tap', ['touchstart', 100, 'touchend', 1000], false],
  ['a cancelled touch', ['touchstart', 100, 'touchcancel', 1000], false],
  ['a long press after a click', ['mousedown', 'mouseup', 500, 'touchstart', 1000], true],
  ['a press that outlasts the screen', [2500, 'touchstart', 1000], false],
])('takes %s (%j) for the bypass: %s', async (_name, steps, isBypass) => {
  useDevice();
  const clock = TestClock.install();
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const fixture = TestBed.createComponent(SplashscreenComponent);
  fixture.detectChanges();
  const zone = document.querySelector('.bypass')!;
  for (const step of steps) {
    if (typeof step === 'number') {
      await clock.advance(step);
    } else {
      // The mouse may be released away from the zone, so its release is sent to the document.
      (step === 'mouseup' ? document : zone).dispatchEvent(new Event(step));
    }
  }
  expect(SettingsService.bypassLaunchPreference).toBe(isBypass);
  expect(navigate.mock.calls).toEqual(isBypass ? [['/dashboard']] : []);
});
