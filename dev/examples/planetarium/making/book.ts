/*
 * Prints a picture book of ten small pages to a PDF, by laying it out as HTML in a browser page.
 * Small helpers turn drawings and texts into sections, and each section is exactly as high as the
 * paper, so one fills one page. The drawings are read and embedded while the module loads, so a
 * missing file already fails on import.
 */
import type { Page } from 'playwright-core';
import { colors } from '../kit';
import { fontFace, inline } from './studio';

/**
 * In CSS pixels. The paper size and the height of a section both use them and must agree, or
 * sections would drift across page breaks.
 */
const [width, height] = [400, 560];

/** A drawing around a point of the page. */
const put = (name: string, x: number, y: number, size: number, angle = 0) =>
  `<img src="${inline(`${name}.svg`)}" style="left: ${x}px; top: ${y}px; width: ${size}px; rotate: ${angle}deg">`;

/**
 * The sky comes first so that the other parts are painted over it. Its middle, 200 and 280, is
 * that of the page.
 */
const night = (...parts: string[]) =>
  `<section class="night">${put('sky', 200, 280, 1000)}${parts.join('')}</section>`;
const words = (text: string) => `<section><p>${text}</p></section>`;
const ground = '<div class="ground"></div>';

const pages = [
  night(
    put('planets/Moon', 200, 415, 480),
    put('jump/astronaut', 200, 262, 90),
    '<h1>Pip goes to<br>the Moon</h1>',
  ),
  words(
    'Pip could not sleep. The Moon was looking in at the window, and it looked a little lonely.',
  ),
  night(put('home/moon', 200, 280, 300)),
  words('So Pip packed two sandwiches and flew off. It takes three days, if you don’t stop.'),
  night(put('planets/Earth', 90, 480, 420), put('home/rocket', 250, 190, 220)),
  words(
    'Up there, Pip jumped six times as high as at home. The Moon had not been so tickled in years.',
  ),
  night(ground, put('jump/astronaut', 200, 200, 150, 14)),
  words(
    'Then the Earth hung in the sky, small and blue. “That’s where my bed is,” said Pip, and yawned.',
  ),
  night(ground, put('planets/Earth', 280, 140, 260), put('jump/astronaut', 130, 400, 110)),
  night(put('home/moon', 200, 330, 160), '<h1>Sleep well,<br>Pip</h1>'),
];

export async function printBook(page: Page, path: string): Promise<void> {
  // The frame of a night page is a border of 58px that starts 40px outside, so 18px of it show,
  // with inner corners of 70 - 58 = 12px. The containment of the section clips the rest.
  await page.setContent(`
    <style>
      ${fontFace('Fraunces')}
      @page { size: ${width}px ${height}px; margin: 0 }
      body { margin: 0; font: 32px/1.4 Fraunces; color: ${colors.panel} }
      section { position: relative; display: grid; height: ${height}px; contain: strict; background: ${colors.cream} }
      .night { background: ${colors.night} }
      .night::after { content: ""; position: absolute; inset: -40px; border: 58px solid ${colors.cream}; border-radius: 70px }
      img { position: absolute; translate: -50% -50% }
      p { margin: auto 48px }
      h1 { position: relative; margin: 56px 0; font: 52px/1.1 Fraunces; text-align: center; color: ${colors.gold} }
      .ground { position: absolute; inset: 440px -200px -200px; border-radius: 50%; background: #e3e0ea }
    </style>
    ${pages.join('')}`);
  // Printing before the embedded font is ready could set the text in a fallback. The void keeps
  // the browser from having to send the font set back.
  await page.evaluate(async () => void (await document.fonts.ready));
  // Without these two options the page size from the style and the coloured backgrounds would be
  // dropped.
  await page.pdf({ path, preferCSSPageSize: true, printBackground: true });
}
