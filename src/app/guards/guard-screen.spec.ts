import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { onTestFinished, vi } from 'vitest';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ELaunchPreference } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import { keepExperience } from '../../testing/kept-experience';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { setPageAddress } from '../../testing/stand-ins/page-address';
import { TestClock } from '../../testing/test-clock';
import { LoginSessionService } from '../account/login-session-service';
import { routes } from '../routes';

/** The page opens at this address. "old" and "new" have been played on the device, "a" never. */
async function start(address: string, { isSignedIn = true, preference = ELaunchPreference.Panel }) {
  useDevice();
  const account = { isSignedIn };
  answerCloudRequests(({ action }) =>
    action === AgentActionType.RestoreSession ? { ok: account.isSignedIn } : undefined,
  );
  const setting = vi.spyOn(SettingsService, 'getSettingValue').mockResolvedValue(preference);
  const fetching = vi.spyOn(SettingsService, 'askServerSettings').mockResolvedValue();
  onTestFinished(() => {
    setting.mockRestore();
    fetching.mockRestore();
    SettingsService.bypassLaunchPreference = false;
    EnvironmentService.storeKioskInfo(false);
  });
  await keepExperience('a', {});
  await keepExperience('a&kiosk=true', {});
  await keepExperience('new', {}, { lastOpeningDate: new Date(2000) });
  await keepExperience('old', {}, { lastOpeningDate: new Date(1000) });

  setPageAddress(address.slice(1));
  const withoutScreens = routes.map(({ loadComponent, ...route }) =>
    loadComponent ? { ...route, children: [] } : route,
  );
  TestBed.configureTestingModule({ providers: [provideRouter(withoutScreens)] });
  const router = TestBed.inject(Router);
  const open = async (url: string) => {
    await router.navigateByUrl(url);
    await expect.poll(() => router.currentNavigation()).toBeNull();
    return router.url;
  };
  return { open, router, account, fetching, session: TestBed.inject(LoginSessionService) };
}

const last = { preference: ELaunchPreference.LastXP };
const signedOut = { isSignedIn: false };

it.each([
  ['/', {}, '/dashboard'],
  ['/', last, '/player?id=new'],
  ['/?kiosk=true', {}, '/player?id=new'],
  ['/?playlastexperience=true&splashscreen=no', {}, '/player?id=new&splashscreen=false'],
  ['/?id=old&local=true', last, '/player?id=old&local=true'],
  ['/?id=a%26kiosk%3Dtrue', {}, '/player?id=a%26kiosk%3Dtrue'],
  ['/?id=absent', last, '/dashboard'],
  ['/player?id=absent&job=1', last, '/player?id=absent&job=1'],
  ['/?id=old', signedOut, '/login'],
  ['/player?scrivel=1', signedOut, '/player?scrivel=1'],
  ['/dashboard?scrivel', signedOut, '/login'],
  ['/player?id=a&quillon=true', signedOut, '/login'],
])('leads from %s with %j to %s', async (address, device, destination) => {
  const { open } = await start(address, device);
  expect(await open(address)).toBe(destination);
});

it.each(['/?id=old', '/?id=absent', '/player?id=old'])(
  'launches nothing more after a start at %s',
  async (address) => {
    const { open } = await start(address, last);
    await open(address);
    expect(await open('/dashboard')).toBe('/dashboard');
    expect(await open('/player?id=a')).toBe('/player?id=a');
    expect(await open('/dashboard')).toBe('/dashboard');
  },
);

it('launches what was asked for before the sign-in', async () => {
  const { open, session, account } = await start('/?id=old', signedOut);
  await open('/?id=old');
  // As the long press on the splash screen does.
  await open('/dashboard');
  account.isSignedIn = true;
  expect(await open(session.redirectUrl!)).toBe('/player?id=old');
});

it('asks for an account when play mode is left for an experience of the device', async () => {
  const { open } = await start('/player?scrivel', signedOut);
  await open('/player?scrivel');
  expect(await open('/player?id=a')).toBe('/login');
});

it.each([
  ['nobody comes', undefined, '/player?id=new'],
  ['the launch is bypassed', '/dashboard', '/dashboard'],
])('waits five seconds for a silent cloud, while %s', async (_story, later, destination) => {
  const { router, fetching } = await start('/', last);
  fetching.mockReturnValue(new Promise(() => undefined));
  const clock = TestClock.install();
  void router.navigateByUrl('/');
  await expect.poll(() => fetching).toHaveBeenCalled();
  await clock.advance(4999);
  expect(router.navigated).toBe(false);
  if (later) {
    SettingsService.bypassLaunchPreference = later === '/dashboard';
    void router.navigateByUrl(later);
    await clock.advance(0);
  }
  await clock.advance(1);
  await expect.poll(() => router.url).toBe(destination);
});
