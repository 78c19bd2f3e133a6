/** The parts of a voice that each light one side of the orb. A high one is quieter, so it counts for more. */
const VOICE_BANDS = [
  { from: 90, to: 280, gain: 1.25 },
  { from: 280, to: 850, gain: 1.45 },
  { from: 850, to: 2400, gain: 1.9 },
  { from: 2400, to: 6000, gain: 2.6 },
] as const;

const RISE = 0.65;
const FALL = 0.9;

/** How strong each part is now, from 0 to 1. `spectrum` is the analyser's, as bytes. */
export function voiceLevels(spectrum: Uint8Array, sampleRate: number): number[] {
  const binWidth = sampleRate / 2 / spectrum.length;

  return VOICE_BANDS.map(({ from, to, gain }) => {
    const first = Math.max(1, Math.round(from / binWidth));
    const last = Math.max(first, Math.min(spectrum.length - 1, Math.round(to / binWidth)));
    let sum = 0;
    for (let bin = first; bin <= last; bin += 1) sum += spectrum[bin] ?? 0;
    return Math.min(1, (sum / (last - first + 1) / 255) * gain);
  });
}

/** A light comes up fast and goes down slowly. */
export function approachLevel(shown: number, heard: number, seconds: number): number {
  const kept = (heard > shown ? RISE : FALL) ** (60 * seconds);
  return heard + (shown - heard) * kept;
}
