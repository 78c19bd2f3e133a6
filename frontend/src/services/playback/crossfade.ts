import { whenLayerMediaReady } from './mediaReadiness';

/**
 * Too faint to change a colour. The browser paints no video that is quite transparent, and takes a moment to begin, in
 * which a fade would go to black.
 */
export const UNSEEN_OPACITY = 0.001;

export interface CrossfadeOptions {
  /** The outgoing element. */
  frontEl: HTMLElement;
  /** The incoming element. */
  backEl: HTMLElement;
  durationMs: number;
  /** Adding the outgoing element keeps what both show at full brightness throughout. */
  blend?: 'none' | 'outgoing-plus-lighter';
  /** With "caller" the animations keep holding their end values, for the caller to replace. */
  settle?: 'inline-opacity' | 'caller';
  awaitReady?: boolean;
  awaitReadyMs?: number;
  onStart?(): void;
}

type CrossfadeOutcome = 'finished' | 'cancelled';

export interface CrossfadeHandle {
  finished: Promise<CrossfadeOutcome>;
  cancel(): void;
}

export function crossfadeElements(options: CrossfadeOptions): CrossfadeHandle {
  const {
    frontEl,
    backEl,
    durationMs,
    blend = 'none',
    settle = 'inline-opacity',
    awaitReadyMs = 300,
  } = options;
  const { promise: finished, resolve } = Promise.withResolvers<CrossfadeOutcome>();
  const elements = [frontEl, backEl];
  let animations: Animation[] = [];
  let stopWaiting: (() => void) | undefined;
  let isOver = false;

  function end(outcome: CrossfadeOutcome): void {
    if (isOver) return;

    isOver = true;
    stopWaiting?.();
    for (const { style } of elements) style.willChange = '';

    if (outcome === 'finished' && settle === 'inline-opacity') {
      frontEl.style.opacity = '0';
      backEl.style.opacity = '1';
    }
    if (outcome === 'cancelled' || settle === 'inline-opacity') undoEffects();
    resolve(outcome);
  }

  function undoEffects(): void {
    for (const animation of animations) animation.cancel();
    if (blend === 'none') return;

    for (const { style } of elements) style.mixBlendMode = '';
  }

  function start(): void {
    options.onStart?.();
    if (durationMs <= 0 || elements.some((element) => !element.animate)) {
      end('finished');
      return;
    }

    for (const { style } of elements) style.willChange = 'opacity';
    if (blend === 'outgoing-plus-lighter') frontEl.style.mixBlendMode = 'plus-lighter';

    const timing: KeyframeAnimationOptions = {
      duration: durationMs,
      easing: 'ease-in-out',
      fill: 'forwards',
    };
    const fadeOut = frontEl.animate([{ opacity: 1 }, { opacity: 0 }], timing);
    const fadeIn = backEl.animate([{ opacity: UNSEEN_OPACITY }, { opacity: 1 }], timing);
    fadeIn.onfinish = () => end('finished');
    animations = [fadeOut, fadeIn];
  }

  if (options.awaitReady) stopWaiting = whenLayerMediaReady(backEl, start, awaitReadyMs);
  else start();

  return { finished, cancel: () => end('cancelled') };
}
