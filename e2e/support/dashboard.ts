/*
 * Finds the parts of the dashboard for tests and fills the cloud with numbered experiences to show
 * there.
 */
import type { Locator, Page } from 'playwright-core';
import type { StandInCloud } from '../../dev/cloud/stand-in-cloud';
import { action, experience, on, scene, text } from './stored';

export const findCards = (page: Page) => page.locator('korvel-experience-item');
/**
 * Without `exact`, "Exhibit 1" would also match "Exhibit 10".
 */
export const findCard = (page: Page, name: string) =>
  page.getByRole('group', { name, exact: true });
export const findButton = (place: Page | Locator, name: string) =>
  place.getByRole('button', { name, exact: true });
export const findList = (page: Page) => page.locator('cdk-virtual-scroll-viewport');

/** "Exhibit 0" is the newest. Each has a thumbnail, a file to download, and a text "Leave" that ends it. */
export function publishExhibits(cloud: StandInCloud, count: number): void {
  const home = scene('Home', [text('Leave', { attachments: [on('Tapped', action('Exit'))] })]);
  for (let index = 0; index < count; index++) {
    const content = `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="380">
      <path d="M0 0h600v380H0z" fill="hsl(${index * 47} 60% 45%)"/>
      <circle cx="${(index * 130) % 600}" cy="300" r="200" fill="hsl(${index * 47 + 40} 80% 65%)"/>
    </svg>`;
    // Dates fall by one minute per index, from 14:07 for 0 to 14:00 for 7; for 8, `Date.UTC`
    // carries the negative minute over to 13:59. Only the first exhibit has a large file, of
    // 1,000,000 bytes, while the others hold three characters.
    cloud.storage.publish(
      experience([home], { id: `exhibit-${index}` }),
      { 'notes.txt': index === 0 ? new Uint8Array(1_000_000) : 'Few' },
      {
        name: `Exhibit ${index}`,
        thumbnail: { fileName: 'thumbnail.svg', content },
        date: new Date(Date.UTC(2024, 2, 5, 14, 7 - index)),
      },
    );
  }
}
