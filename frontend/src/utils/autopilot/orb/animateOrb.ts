import { prefersReducedMotion } from '@/utils/platform';
import { approachLevel, voiceLevels } from './voiceLevels';

const IDLE_STEP_MS = 250;
const IDLE_DEGREES_PER_SECOND = 15;
const LONGEST_STEP_SECONDS = 0.05;
const SMALLEST_CHANGE = 0.001;

/** Keeps the ring of an orb that nobody speaks to turning, in a few steps a second. Answers how to stop it. */
export function animateIdleOrb(orb: HTMLElement): () => void {
  if (prefersReducedMotion()) return () => {};
  let turn = 0;

  const timer = setInterval(() => {
    turn = (turn + (IDLE_DEGREES_PER_SECOND * IDLE_STEP_MS) / 1000) % 360;
    orb.style.setProperty('--orb-comet-turn', `${turn}deg`);
  }, IDLE_STEP_MS);
  return () => clearInterval(timer);
}

/** Has the orb glow and breathe with a voice. Without an analyser, as for a phone's microphone, it only turns. */
export function animateListeningOrb(orb: HTMLElement, analyser: AnalyserNode | null): () => void {
  const isStill = prefersReducedMotion();
  const spectrum = new Uint8Array(analyser?.frequencyBinCount ?? 0);
  const written = new Map<string, number>();
  let levels = [0, 0, 0, 0];
  let [cometTurn, lobeTurn, sway] = [0, 0, 0];
  let drawnAt = performance.now();
  let frame = requestAnimationFrame(draw);

  function write(name: string, value: number, unit = ''): void {
    if (Math.abs((written.get(name) ?? Number.NaN) - value) < SMALLEST_CHANGE) return;
    written.set(name, value);
    orb.style.setProperty(name, `${value.toFixed(3)}${unit}`);
  }

  function draw(now: number): void {
    frame = requestAnimationFrame(draw);
    const seconds = Math.min(LONGEST_STEP_SECONDS, Math.max(0, now - drawnAt) / 1000);
    drawnAt = now;

    if (analyser) {
      analyser.getByteFrequencyData(spectrum);
      const heard = voiceLevels(spectrum, analyser.context.sampleRate);
      levels = levels.map((level, band) => approachLevel(level, heard[band] ?? 0, seconds));
    }
    const energy = levels.reduce((sum, level) => sum + level, 0) / levels.length;

    write('--orb-energy', energy);
    for (const [band, level] of levels.entries()) write(`--orb-lobe-${band}`, 0.25 + 0.75 * level);
    if (isStill) return;

    cometTurn = (cometTurn + seconds * 18 * (0.6 + 1.4 * energy)) % 360;
    lobeTurn = (lobeTurn + seconds * (3 + 25 * energy)) % 360;
    sway += seconds;
    write('--orb-comet-turn', cometTurn, 'deg');
    write('--orb-lobe-turn', lobeTurn, 'deg');
    write('--orb-squeeze', Math.sin(sway * 1.7) * (0.008 + 0.03 * energy));
  }

  return () => cancelAnimationFrame(frame);
}
