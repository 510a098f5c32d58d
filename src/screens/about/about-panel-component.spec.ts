import { Dialog } from '@angular/cdk/dialog';
import { TestBed } from '@angular/core/testing';
import { page } from 'vitest/browser';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { AboutPanelComponent } from './about-panel-component';

it('names the device, the version and the account until it is closed', async () => {
  Object.assign(useDevice(), { completeVersion: '8.1.0', getDeviceName: async () => 'Lobby' });
  answerCloudRequests(() => ({ userMail: 'ada@example.com' }));
  TestBed.inject(Dialog).open(AboutPanelComponent);
  // Polled because the name and the mail each arrive after an await of their own; the pattern also
  // fixes their order from top to bottom.
  await expect
    .poll(() => document.querySelector<HTMLElement>('about')?.innerText)
    .toMatch(/Lobby\s+Version 8\.1\.0\s+ada@example\.com\s+©/);
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});
