import { ApplicationRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { onTestFinished, vi } from 'vitest';
import { DialogService, type DialogRequest } from '../core/errors/dialog-service';
import { recordLog } from '../testing/recorded-log';
import { answerCloudRequests } from '../testing/stand-ins/cloud-requests';
import { useDevice } from '../testing/stand-ins/device';
import { setPageAddress } from '../testing/stand-ins/page-address';
import { TestClock } from '../testing/test-clock';
import { AppComponent } from './app-component';
import { ToastService, type ToastRequest } from './toasts/toast-service';

beforeEach(() => {
  useDevice();
  answerCloudRequests();
  setPageAddress('?splashscreen=false');
  TestBed.createComponent(AppComponent);
  onTestFinished(() => {
    DialogService.dialogHandler = undefined;
  });
});

describe('a dialog', () => {
  const request: DialogRequest = { title: 'No experience', message: 'Try <b>again</b>\nlater' };

  async function show(details: Partial<DialogRequest>): Promise<HTMLElement> {
    DialogService.showDialog({ ...request, ...details });
    await TestBed.inject(ApplicationRef).whenStable();
    return [...document.querySelectorAll<HTMLElement>('[role=alertdialog]')].at(-1)!;
  }

  function press(dialog: HTMLElement, button: string): void {
    [...dialog.querySelectorAll('button')].find(({ innerText }) => innerText === button)!.click();
  }

  it('shows mark-up as text, on the lines of the message, with the code', async () => {
    const dialog = await show({ code: 0 });
    expect(dialog.innerText).toMatch(/Try <b>again<\/b>\nlater\s+Code: 0\s+OK/);
    press(dialog, 'OK');
  });

  it('is withdrawn without an answer', async () => {
    const controller = new AbortController();
    const callback = vi.fn();
    const actions = [{ name: 'OK', displayName: 'OK', callback }];
    const dialog = await show({ actions, signal: controller.signal });
    controller.abort();
    expect(dialog.isConnected).toBe(false);
    expect(callback).not.toHaveBeenCalled();
  });

  it('keeps its turn while the code is fetched, unless it is withdrawn meanwhile', async () => {
    const controller = new AbortController();
    DialogService.showDialog({ ...request, title: 'First' });
    DialogService.showDialog({ ...request, title: 'Withdrawn', signal: controller.signal });
    controller.abort();
    await show({ title: 'Last' });
    const dialogs = [...document.querySelectorAll('[role=alertdialog]')];
    expect(dialogs.map(({ ariaLabel }) => ariaLabel)).toEqual(['First', 'Last']);
  });

  it('shows HTML without what could run', async () => {
    const dialog = await show({
      isHtml: true,
      message:
        '<a href="https://a.example" target="_blank" onclick="alert(1)">Help</a><script>alert(2)</script>',
    });
    const link = dialog.querySelector('a')!;
    expect(link.outerHTML).toBe('<a href="https://a.example" target="_blank">Help</a>');
    expect(dialog.querySelector('script')).toBeNull();
    press(dialog, 'OK');
  });

  it('stays until one of its buttons is pressed', async () => {
    const log = recordLog();
    const events: string[] = [];
    const dialog = await show({
      actions: [
        { name: 'retry', displayName: 'Try again', callback: () => events.push('retried') },
        { name: 'cancel', displayName: 'Cancel' },
      ],
      onClose: () => events.push('closed'),
    });
    dialog.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    document.querySelector<HTMLElement>('.cdk-overlay-backdrop')!.click();
    expect(dialog.isConnected).toBe(true);
    press(dialog, 'Try again');
    expect(events).toEqual(['retried', 'closed']);
    expect(dialog.isConnected).toBe(false);
    expect(log.at(-1)!.args).toEqual(["Dialog 'No experience' has been closed."]);
  });
});

describe('toasts', () => {
  const request: ToastRequest = { toastMessage: 'You are <b>offline</b>', backgroundColor: 'navy' };

  function show(details: Partial<ToastRequest> = {}, height = 60) {
    const toast = ToastService.createToast({ ...request, ...details });
    const element = toast.location.nativeElement as HTMLElement;
    Object.assign(element.style, { boxSizing: 'border-box', minHeight: 0, height: `${height}px` });
    return { toast, element };
  }

  it('stand one above the other, and move down when one is deleted', async () => {
    const [first, second, third] = [60, 80, 40].map((height) => show({}, height));
    const bottoms = () => [first, second, third].map(({ element }) => element.style.bottom);
    expect(bottoms()).toEqual(['50px', '125px', '220px']);
    ToastService.deleteToast(first.toast);
    ToastService.deleteToast(first.toast);
    ToastService.deleteToast(undefined);
    await TestBed.inject(ApplicationRef).whenStable();
    expect(first.element.isConnected).toBe(false);
    expect(bottoms().slice(1)).toEqual(['50px', '145px']);
  });

  it('report once that they have closed, and never after they were deleted', async () => {
    const clock = TestClock.install();
    const [closed, deleted] = [vi.fn(), vi.fn()];
    const { element } = show({ callbackOnRemoved: closed });
    const { toast } = show({ callbackOnRemoved: deleted });
    element.querySelector('button')!.click();
    toast.instance.closeToast();
    await clock.advance(399);
    expect(closed).not.toHaveBeenCalled();
    ToastService.deleteToast(toast);
    element.querySelector('button')!.click();
    await clock.advance(1000);
    expect(closed).toHaveBeenCalledOnce();
    expect(deleted).not.toHaveBeenCalled();
  });

  it('have a code that can be read on their red', async () => {
    const { element } = show({ toastErrorCode: 20303, backgroundColor: '#B44545' });
    await TestBed.inject(ApplicationRef).whenStable();
    const measureLight = (color: string) => {
      const [red, green, blue] = color.match(/\d+/g)!.map((part) => (Number(part) / 255) ** 2.2);
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05;
    };
    const { color } = getComputedStyle(element.querySelector('small')!);
    const { backgroundColor } = getComputedStyle(element);
    expect(measureLight(color) / measureLight(backgroundColor)).toBeGreaterThan(4.5);
  });

  it('show a message without what could run', () => {
    const { element } = show({ toastMessage: '<img src="x" onerror="alert(1)"><i>Hello</i>' });
    expect(element.querySelector('.message')!.innerHTML).toBe('<img src="x"><i>Hello</i>');
  });
});
