import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import { EnvironmentService } from '../../core/environment/environment-service';
import { DialogService, type DialogRequest } from '../../core/errors/dialog-service';
import { DesktopShell } from '../../core/platform/desktop-shell';
import { keepExperience } from '../../testing/kept-experience';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { TestClock } from '../../testing/test-clock';
import { EXPERIENCE_COLUMNS_STORAGE_KEY, LoginSessionService } from './login-session-service';

const { Login, RestoreSession, SendEvent } = AgentActionType;

async function openLoginScreen(answers: Partial<Record<AgentActionType, unknown>>) {
  useDevice();
  const requests = answerCloudRequests(({ action }) => answers[action]);
  const dialogs: DialogRequest[] = [];
  DialogService.dialogHandler = (request) => dialogs.push(request);
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', children: [] }])] });
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/login?env=dev');
  const arriveAt = (address: string) => expect.poll(() => router.url).toBe(address);
  return { session: TestBed.inject(LoginSessionService), requests, dialogs, arriveAt };
}

afterEach(() => {
  DialogService.dialogHandler = DesktopShell.channel = undefined;
  EnvironmentService.storeKioskInfo(false);
});

it('leaves the login screen by itself when a session is stored', async () => {
  const { session, arriveAt } = await openLoginScreen({ [RestoreSession]: { ok: true } });
  await arriveAt('/dashboard');
  expect(session.isLoggedIn).toBe(true);
});

it.each([true, false])(
  'takes the experiences on the device (%s) for a session when no worker tells',
  async (hasExperience) => {
    const { session } = await openLoginScreen({ [RestoreSession]: new Promise(() => undefined) });
    if (hasExperience) {
      await keepExperience('X', {});
    }
    const clock = TestClock.install();
    const restoring = session.restoreSession();
    await clock.advance(20_000);
    expect(await restoring).toBe(hasExperience);
    const restoringAgain = session.restoreSession();
    await clock.advance(1000);
    expect(await restoringAgain).toBe(hasExperience);
  },
);

it('opens the blocked address once, and leaves kiosk mode and columns behind at logout', async () => {
  const { session, arriveAt } = await openLoginScreen({ [Login]: { ok: true } });
  session.redirectUrl = '/player?id=X';
  await session.loginWithUsernamePwd('ada', 'secret');
  await arriveAt('/player?id=X');

  EnvironmentService.storeKioskInfo(true);
  localStorage.setItem(EXPERIENCE_COLUMNS_STORAGE_KEY, '3');
  await session.logout();
  await arriveAt('/login');
  expect(EnvironmentService.isKiosk).toBe(false);
  expect(localStorage.getItem(EXPERIENCE_COLUMNS_STORAGE_KEY)).toBeNull();
  await session.loginWithUsernamePwd('ada', 'secret');
  await arriveAt('/dashboard');
});

it.each([
  [{ code: 17, errorTitle: 'No', errorMessage: 'Wrong' }, [{ title: 'No', message: 'Wrong' }]],
  [{ code: 17, errorTitle: 'No' }, [{ code: '17' }]],
  [{ exception: 'offline' }, []],
])('shows %j as %j, however often it comes', async (failure, shown) => {
  const { session, dialogs, requests } = await openLoginScreen({
    [Login]: { ok: false, ...failure },
  });
  await session.loginWithUsernamePwd('ada', 'wrong');
  await session.loginWithUsernamePwd('ada', 'wrong');
  expect(dialogs).toMatchObject(shown);
  expect(requests.filter(({ action }) => action === SendEvent)).toMatchObject(
    shown.map(() => ({ params: { eventName: 'playerError', eventCode: 17 } })),
  );
});

it('frees a desktop kiosk when its refusal has been read', async () => {
  const { session, dialogs } = await openLoginScreen({ [Login]: { ok: false, code: 17 } });
  const send = vi.fn();
  DesktopShell.channel = { send, on: vi.fn(), removeListener: vi.fn() };
  EnvironmentService.storeKioskInfo(true);
  await session.loginWithUsernamePwd('ada', 'wrong');
  expect(EnvironmentService.isKiosk).toBe(true);
  dialogs[0].onClose?.();
  expect([EnvironmentService.isKiosk, session.isPopupAlreadyDisplayed]).toEqual([false, false]);
  expect(send).toHaveBeenLastCalledWith('update-auto-launch', true, true);
});
