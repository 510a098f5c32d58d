/*
 * Runs the makers one after another and overwrites their results in "Files".
 */
import { writeFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { printBook } from './book';
import { shootFilm } from './film';
import { recordLullaby } from './lullaby';
import { buildRocket } from './rocket';
import { pathOf } from './studio';

// Makes the film, the sound, the book and the 3D model anew.

const browser = await chromium.launch({ executablePath: process.env['CHROME_BIN'] });
await shootFilm(await browser.newPage(), pathOf('moon/phases.mp4'));
await printBook(await browser.newPage(), pathOf('moon/story.pdf'));
// Only the film and the book need the browser; the sound and the model are computed without it.
await browser.close();
recordLullaby(pathOf('moon/lullaby.mp3'));
writeFileSync(pathOf('rocket/rocket.glb'), await buildRocket());
