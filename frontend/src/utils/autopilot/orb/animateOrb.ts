import { clamp } from '@shared/utils/clamp';
import { prefersReducedMotion } from '@/utils/platform';
import { approachLevel, voiceLevels } from './voiceLevels';

const IDLE_STEP_MS = 250;
const IDLE_DEGREES_PER_SECOND = 15;
const USUAL_FRAME_MS = 17;
const REST_AFTER_SLIDE_MS = 700;
const PAUSE_PER_DELAY = 20;
const SHORTEST_PAUSE_MS = 24;
const LONGEST_PAUSE_MS = 1000;
const LONGEST_STEP_SECONDS = 0.25;
const DOT_BOUNCE_SECONDS = 1.8;
const SMALLEST_CHANGE = 0.001;

// Both set variables on the element that holds the orb, from which the styles take them, and answer how to stop.

/** Keeps the ring of an orb that nobody speaks to turning, in a few steps a second. */
export function animateIdleOrb(orb: HTMLElement): () => void {
  if (prefersReducedMotion()) return () => {};
  let turn = 0;

  const timer = setInterval(() => {
    turn = (turn + (IDLE_DEGREES_PER_SECOND * IDLE_STEP_MS) / 1000) % 360;
    orb.style.setProperty('--orb-comet-turn', `${turn}deg`);
  }, IDLE_STEP_MS);
  return () => clearInterval(timer);
}

/**
 * Has the orb glow and breathe with a voice. Without an analyser, as for a phone's microphone, it only turns. Slides come
 * first: the orb rests after each, since the next may follow soon, and the longer a step takes the page, the longer the
 * orb waits for its next.
 */
export function animateListeningOrb(
  orb: HTMLElement,
  analyser: AnalyserNode | null,
  lastSlideAt: () => number,
): () => void {
  const isStill = prefersReducedMotion();
  const spectrum = new Uint8Array(analyser?.frequencyBinCount ?? 0);
  const written = new Map<string, number>();
  let levels = [0, 0, 0, 0];
  let [cometTurn, lobeTurn, sway] = [0, 0, 0];
  let drawnAt = performance.now();
  let frame = requestAnimationFrame(step);
  let timer: ReturnType<typeof setTimeout>;

  function stepAfter(delayMs: number): void {
    timer = setTimeout(() => {
      frame = requestAnimationFrame(step);
    }, delayMs);
  }

  function step(): void {
    const sinceSlideMs = Date.now() - lastSlideAt();
    if (sinceSlideMs >= 0 && sinceSlideMs < REST_AFTER_SLIDE_MS) {
      stepAfter(REST_AFTER_SLIDE_MS - sinceSlideMs);
      return;
    }

    const startedAt = performance.now();
    draw(Math.min(LONGEST_STEP_SECONDS, (startedAt - drawnAt) / 1000));
    drawnAt = startedAt;

    // The next frame comes late when this one was hard to draw.
    frame = requestAnimationFrame(() => stepAfter(nextStepDelay(performance.now() - startedAt)));
  }

  function write(name: string, value: number, unit = ''): void {
    if (Math.abs((written.get(name) ?? Number.NaN) - value) < SMALLEST_CHANGE) return;
    written.set(name, value);
    orb.style.setProperty(name, `${value.toFixed(3)}${unit}`);
  }

  function draw(seconds: number): void {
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
    write('--orb-sway', Math.sin(sway * 0.6));
    write('--dot-bounce', ((sway * 2 * Math.PI) / DOT_BOUNCE_SECONDS) % (2 * Math.PI), 'rad');
    write('--orb-squeeze', Math.sin(sway * 1.7) * (0.008 + 0.03 * energy));
  }

  return () => {
    clearTimeout(timer);
    cancelAnimationFrame(frame);
  };
}

/** In milliseconds, after a step whose next frame took so long to come. */
export function nextStepDelay(frameMs: number): number {
  return clamp((frameMs - USUAL_FRAME_MS) * PAUSE_PER_DELAY, SHORTEST_PAUSE_MS, LONGEST_PAUSE_MS);
}
