/*
 * Feeds made-up spectra and levels through the orb's helpers, to pin which side a tone lights, how
 * fast a light moves and how long the orb waits between steps.
 */
import { expect, test } from 'vitest';
import { nextStepDelay } from './animateOrb';
import { approachLevel, voiceLevels } from './voiceLevels';

test('each part of a voice lights its own side, whatever the analyser', () => {
  const spectrumOf = (hertz: number, bins: number, sampleRate: number) => {
    const spectrum = new Uint8Array(bins);
    // The bins share the range up to half the sample rate. With 512 bins at 48 kHz each is 46.875
    // Hz wide, so 180 Hz falls in bin 4 and bins 3 to 5 are filled.
    const bin = Math.round(hertz / (sampleRate / 2 / bins));
    return spectrum.fill(255, bin - 1, bin + 2);
  };
  const loudest = (levels: number[]) => levels.indexOf(Math.max(...levels));

  for (const [bins, sampleRate] of [
    [512, 48_000],
    [1024, 44_100],
  ] as const) {
    const sides = [180, 500, 1500, 4000].map((hertz) =>
      loudest(voiceLevels(spectrumOf(hertz, bins, sampleRate), sampleRate)),
    );
    expect(sides).toEqual([0, 1, 2, 3]);
  }
  // Every band's gain is above 1, so a full spectrum shows that levels are capped at 1.
  expect(voiceLevels(new Uint8Array(512).fill(255), 48_000)).toEqual([1, 1, 1, 1]);
});

test('a light comes up faster than it goes down', () => {
  const up = approachLevel(0, 1, 1 / 60);
  const down = 1 - approachLevel(1, 0, 1 / 60);
  expect([up, down]).toEqual([expect.closeTo(0.35), expect.closeTo(0.1)]);
});

test('the orb steps less often the busier the page is', () => {
  expect([8, 17, 22, 42, 500].map(nextStepDelay)).toEqual([24, 24, 100, 500, 1000]);
});
