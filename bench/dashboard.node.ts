/*
 * Measures how smoothly the dashboard's list scrolls and how fast its search answers, with 1,000
 * and with 250 experiences. Each size gets a cloud, a player and a signed-in page of its own,
 * which both comparisons then use. The two functions at the end are sent into the page, so they
 * can use only their argument and the page's globals.
 */
import type { Page } from 'playwright-core';
import { signIn } from '../dev/cloud/node/sign-in';
import { findCard, findList, publishExhibits } from '../e2e/support/dashboard';
import { compare } from './support/compare';
import type { Surroundings } from './support/surroundings';

export default async function (surroundings: Surroundings): Promise<void> {
  const browser = await surroundings.openBrowser();
  const open = async (count: number) => {
    const cloud = await surroundings.serveCloud();
    publishExhibits(cloud, count);
    const player = await surroundings.servePlayer(cloud);
    const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
    await page.goto(player);
    await signIn(page, cloud);
    await page.goto(`${player}dashboard?splashscreen=false`);
    await findCard(page, 'Exhibit 0').waitFor();
    return page;
  };
  const [many, fewer] = [await open(1000), await open(250)];
  const atBothSizes = (measure: (page: Page) => Promise<number>) => ({
    '1,000 experiences': () => measure(many),
    '250 experiences': () => measure(fewer),
  });

  await compare({
    title: 'From frame to frame while the list scrolls by 2,400 pixels a second',
    aim: 'one display frame (16.7 ms)',
    runs: 5,
    warmUps: 1,
    contenders: atBothSizes((page) => findList(page).evaluate(scroll)),
  });
  await compare({
    title: 'From a key in the search field until the new list is painted',
    aim: 'under 100 ms',
    contenders: atBothSizes((page) => page.getByPlaceholder('Search').evaluate(search)),
  });
}

/** Runs in the page; gives the median frame. */
async function scroll(list: Element): Promise<number> {
  const nextFrame = () => new Promise<number>(requestAnimationFrame);
  const durations: number[] = [];
  list.scrollTop = 0;
  // The first frame gives only the starting time; the 150 steps after it move the list by 40
  // pixels each, 6,000 in all. At 60 frames a second that is the speed in the title.
  for (let last = await nextFrame(); durations.length < 150;) {
    list.scrollTop += 40;
    const now = await nextFrame();
    durations.push(now - last);
    last = now;
  }
  // Without the comparison function, sort would order the numbers as text, with 100 before 17.
  return durations.sort((a, b) => a - b)[75];
}

/** Runs in the page. Every search replaces nearly all cards in view by ones not seen lately. */
async function search(field: HTMLInputElement): Promise<number> {
  // The list is at rest: it has the pictures of the last search.
  do await new Promise((resolve) => setTimeout(resolve, 300));
  while (document.querySelector('korvel-experience-item:not(:has(img))'));
  // Goes round through 1 to 9: an empty field gives 1, 1 gives 2, and 9 gives 1 again, so the text
  // differs from the last search.
  field.value = String((Number(field.value) % 9) + 1);
  const start = performance.now();
  field.dispatchEvent(new Event('input'));
  do await new Promise(requestAnimationFrame);
  while (document.querySelector('korvel-experience-item')?.ariaLabel !== `Exhibit ${field.value}`);
  // This task comes after the frame's callbacks, so the new list can be painted before the clock
  // is read.
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
}
