import type { Page } from '@playwright/test';

const FRAME_MS = 1000 / 60;

/** Times by the clock that all windows share. */
declare global {
  var pressedAt: number;
  var painted: Promise<number>;
}

export async function stampKeyPresses(page: Page): Promise<void> {
  await page.evaluate(() => {
    for (const type of ['keydown', 'pointerup']) {
      window.addEventListener(
        type,
        ({ timeStamp }) => Object.assign(globalThis, { pressedAt: performance.timeOrigin + timeStamp }),
        true,
      );
    }
  });
}

/** The task that follows the first animation frame after the gate has turned runs once that frame is painted. */
export function watchForNextPaint(output: Page): Promise<void> {
  return output.locator('.frame-gate').evaluate((gate) => {
    globalThis.painted = new Promise((resolve) => {
      const observer = new MutationObserver(() => {
        observer.disconnect();
        requestAnimationFrame(() => setTimeout(() => resolve(performance.timeOrigin + performance.now())));
      });
      observer.observe(gate, { attributeFilter: ['data-flip-layer'] });
    });
  });
}

/** `press` is a key, or a press of something else. */
export async function timePress(page: Page, outputs: readonly Page[], press: string | (() => Promise<void>)) {
  await Promise.all(outputs.map(watchForNextPaint));
  if (typeof press === 'string') await page.keyboard.press(press);
  else await press();

  const paints = await Promise.all(outputs.map((output) => output.evaluate(() => painted)));
  const start = await page.evaluate(() => pressedAt);
  return {
    latency: Math.max(...paints) - start,
    spread: Math.round((Math.max(...paints) - Math.min(...paints)) / FRAME_MS),
  };
}
