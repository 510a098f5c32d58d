/*
 * Films one month of the Moon as a silent, looping video. A browser page holds the still parts of
 * the picture, and for each frame only the group "moving" is replaced before a screenshot is
 * taken. The JPEG screenshots are kept in memory, joined into one stream and handed to ffmpeg.
 */
import type { Page } from 'playwright-core';
import { colors } from '../kit';
import { encode, fontFace, inline } from './studio';

const framesPerSecond = 24;
const seconds = 16;
const phases = [
  'New moon',
  'Crescent',
  'First quarter',
  'Gibbous',
  'Full moon',
  'Gibbous',
  'Last quarter',
  'Crescent',
];

/** One month: the Moon goes round the Earth, and beside it is what we see of it. */
export async function shootFilm(page: Page, file: string): Promise<void> {
  await page.setViewportSize({ width: 960, height: 540 });
  // 24 times 16 makes 384 frames.
  const count = framesPerSecond * seconds;
  const frames: Buffer[] = [];
  await page.setContent(`
    <style>
      ${fontFace('Fraunces')} ${fontFace('Outfit')}
      body { margin: 0; background: ${colors.night} }
      text { text-anchor: middle; font: 26px Outfit; fill: ${colors.lavender} }
    </style>
    <svg width="960" height="540" display="block">
      <image href="${inline('sky.svg')}" width="960" height="540"/>
      <circle cx="-70" cy="240" r="170" fill="${colors.gold}" opacity=".15"/>
      <circle cx="-70" cy="240" r="140" fill="${colors.gold}"/>
      <circle cx="320" cy="240" r="150" fill="none" stroke="${colors.line}" stroke-width="2"/>
      <image href="${inline('planets/Earth.svg')}" x="225" y="145" width="190"/>
      <image href="${inline('planets/Moon.svg')}" x="430" y="-70" width="620"/>
      <text x="320" y="450">The Sun always lights one half</text>
      <g id="moving"/>
    </svg>`);
  // The age stops at 383/384, because a frame at 1 would repeat the first one and make the loop
  // stutter.
  for (let frame = 0; frame < count; frame++) {
    // The callback runs in the browser and can't see variables from here, so the markup goes in as
    // an argument.
    await page.evaluate(
      (markup) => void (document.getElementById('moving')!.innerHTML = markup),
      drawMoment(frame / count),
    );
    frames.push(await page.screenshot({ type: 'jpeg', quality: 98 }));
  }
  // JPEGs use the full range of brightness, which is scaled to the range usual for video. encode
  // splits this text at spaces, so no single option may contain one.
  const output =
    '-vf scale=out_range=tv -pix_fmt yuv420p -c:v libx264 -profile:v main -crf 25 -movflags +faststart';
  // The joined images carry no timing, so the rate stands before the input.
  encode(
    Buffer.concat(frames),
    `-f image2pipe -c:v mjpeg -r ${framesPerSecond} -i - ${output}`,
    file,
  );
}

/** @param age from 0, the new moon, up to 1 */
function drawMoment(age: number): string {
  // The Sun is on the left, so at age 0 the Moon stands left of the Earth, at x 170. At 0.25 it is
  // below it, at y 390, as y grows downwards.
  const [cosine, sine] = [Math.cos(age * 2 * Math.PI), Math.sin(age * 2 * Math.PI)];
  // While waxing, the left rim is dark. The edge of the night is half an ellipse, 132 wide at new
  // moon and 0 at the quarters. At age 0.125 it bulges 93 to the right, leaving a crescent; at
  // 0.375 it bulges to the left, leaving a gibbous Moon. At 0.5 both arcs coincide and no shadow
  // remains.
  const isWaxing = age < 0.5;
  // Down along the dark rim, and back up along the edge of the night.
  const shadow = `M0-132a132 132 0 0 ${Number(!isWaxing)} 0 264a${Math.abs(cosine) * 132} 132 0 0 ${Number(isWaxing !== cosine > 0)} 0-264`;
  // Rounding centres each phase name on its moment, and the remainder brings an age of 0.97, which
  // rounds to 8, back to "New moon".
  return `
    <g transform="translate(${320 - 150 * cosine} ${240 + 150 * sine})">
      <circle r="20" fill="#e3e0ea"/><path d="M0-20a20 20 0 0 1 0 40" fill="${colors.line}"/>
    </g>
    <path transform="translate(740 240)" d="${shadow}" fill="${colors.night}" opacity=".88"/>
    <text x="740" y="70">Seen from Earth, day ${Math.floor(age * 29.5) + 1}</text>
    <text x="740" y="452" style="font: 44px Fraunces; fill: ${colors.cream}">
      ${phases[Math.round(age * phases.length) % phases.length]}
    </text>`;
}
