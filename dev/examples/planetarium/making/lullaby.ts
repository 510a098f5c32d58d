/*
 * Computes a short tune sample by sample and has ffmpeg encode it.
 */
import { encode } from './studio';

const sampleRate = 32_000;
const secondsPerBeat = 0.55;
const ringSeconds = 2.5;

/** Bars of three beats, in semitones above middle C. */
const bars = [
  { bass: 0, tune: [16, 19, 21] },
  { bass: 4, tune: [19, null, 16] },
  { bass: 5, tune: [21, 24, 21] },
  { bass: 0, tune: [19, null, null] },
  { bass: -3, tune: [16, 19, 16] },
  { bass: 2, tune: [14, null, 12] },
  { bass: -5, tune: [14, 16, 14] },
  { bass: 0, tune: [12, null, null] },
];

/** A music box. */
export function recordLullaby(file: string): void {
  // Eight bars last 13.2 seconds; the extra ring time leaves room for the last notes to fade.
  const samples = new Float32Array(
    ((bars.length * 3 * secondsPerBeat + ringSeconds) * sampleRate) | 0,
  );
  const pluck = (semitone: number, beat: number, loudness: number) => {
    const start = Math.round(beat * secondsPerBeat * sampleRate);
    for (let at = 0; at < ringSeconds * sampleRate; at++) {
      const time = at / sampleRate;
      // Twelve semitones double the frequency, so 16 gives about 659 Hz.
      const angle = 2 * Math.PI * 261.63 * 2 ** (semitone / 12) * time;
      const tone = Math.sin(angle) + 0.25 * Math.sin(4 * angle) * Math.exp(-8 * time);
      // Adding lets notes overlap. The rise over 1/300 second avoids a click, and after 2.5
      // seconds the decay is down to 0.25 percent.
      samples[start + at] += loudness * tone * Math.min(time * 300, 1) * Math.exp(-2.4 * time);
    }
  };
  bars.forEach(({ bass, tune }, bar) => {
    pluck(bass, bar * 3, 0.2);
    tune.forEach((semitone, beat) => semitone !== null && pluck(semitone, bar * 3 + beat, 0.3));
  });
  // Raw samples have no header, so format and rate must be named.
  encode(new Uint8Array(samples.buffer), `-f f32le -ar ${sampleRate} -i - -b:a 40k`, file);
}
