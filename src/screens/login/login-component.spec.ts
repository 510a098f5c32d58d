/*
 * Drives the login screen in a real browser, with the call that logs in replaced by a spy. The web
 * shows the address and the password one after the other, while iOS has both at once, so the tests
 * open the screen for a given platform and compare what reaches the spy.
 */
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { LoginSessionService } from '../../app/account/login-session-service';
import { Platform } from '../../core/platform/platform';
import { useDevice } from '../../testing/stand-ins/device';
import { LoginComponent } from './login-component';

const address = page.getByLabelText('Email address');
const password = page.getByLabelText('Password');
const button = (name: string) => page.getByRole('button', { name });

/**
 * The device is set before the component is made, which may look at it while starting. The spy
 * then answers at once, without a value.
 */
async function open(platform: Platform) {
  useDevice(platform);
  const logIn = vi.spyOn(TestBed.inject(LoginSessionService), 'loginWithUsernamePwd');
  await TestBed.createComponent(LoginComponent).whenStable();
  return logIn.mockResolvedValue();
}

it('goes on only with an "@", and hands over both texts as they were typed', async () => {
  const logIn = await open(Platform.Web);
  await userEvent.type(address, ' Ada{Enter}');
  await expect.element(button('Next')).toBeDisabled();
  await expect.element(password).not.toBeVisible();
  // Typed where the focus still is, in the address, which now has its "@" and lets Enter go on.
  await userEvent.keyboard('@{Enter}');
  await userEvent.type(password, 'secret ');
  await button('Previous').click();
  await expect.element(address).toHaveFocus();
  // "Login" appears under the second press.
  const { width } = button('Next').element().getBoundingClientRect();
  await button('Next').dblClick({ position: { x: width - 30, y: 20 }, delay: 50 });
  await expect.element(password).toHaveFocus();
  await button('Login').click();
  // One call in all: the double press on "Next" has not logged in, and the spaces at both ends are
  // kept.
  expect(logIn.mock.calls).toEqual([[' Ada@', 'secret ']]);
});

it('has both fields at once on iOS', async () => {
  const logIn = await open(Platform.IOS);
  await expect.element(password).toBeVisible();
  await expect.element(button('Login')).toBeDisabled();
  await userEvent.type(address, 'a{Shift>}{Enter}{/Shift}{Enter}@{Enter}');
  await expect.element(password).toHaveFocus();
  // Three presses of Enter give a single login, with an address without "@" and an empty password.
  expect(logIn.mock.calls).toEqual([['a', '']]);
});

it.each([
  [Platform.Web, 0],
  [Platform.IOS, 1],
])('says on %s that the network is gone, beside %i forms', async (platform, forms) => {
  await open(platform);
  // The event alone is enough; the browser's own connection stays as it is.
  window.dispatchEvent(new Event('offline'));
  await expect.element(page.getByRole('status')).toBeVisible();
  // Here the web has no form left in the page, while iOS keeps its one beside the message.
  expect(document.forms).toHaveLength(forms);
  window.dispatchEvent(new Event('online'));
  await expect.element(page.getByRole('status')).not.toBeInTheDocument();
  await expect.element(address).toBeVisible();
});
