import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import type { App } from '../../e2e/harness/App';
import { openOutputs } from '../../e2e/support/live';
import { lyricSlide, photoSlide, saveSongPreset, setService } from '../../e2e/support/liveService';
import { stampKeyPresses, timePress } from './timePress';

const DESIGNS = 8;

/** So many new pictures that a release is due at the next rest. */
const STEPS_BEFORE_REST = 7;

/** When to press, from the moment of the release. */
const PRESSES_MS = [-50, -30, -20, -10, 0, 10, 20, 50, 100, 200, 400, 700, 1000, 2000];
const ROUNDS = 2;

declare global {
  var releasedAt: number;
}

async function stampReleases(page: Page): Promise<void> {
  await page.evaluate(() => {
    const { system } = window.appAPI;
    const { releaseCaches } = system;
    Reflect.set(system, 'releaseCaches', () => {
      globalThis.releasedAt = performance.timeOrigin + performance.now();
      return releaseCaches();
    });
  });
}

/** Goes to the end of the service and back again, for as long as it is called. */
function createWalk(page: Page, outputs: readonly Page[], slideCount: number) {
  let position = 0;
  let key = 'ArrowLeft';

  return async () => {
    if (position === 0) key = 'ArrowRight';
    else if (position === slideCount - 1) key = 'ArrowLeft';
    position += key === 'ArrowRight' ? 1 : -1;
    return (await timePress(page, outputs, key)).latency;
  };
}

/**
 * The program has the browser drop its decoded pictures when the operator rests. Times the steps that come around that
 * moment, through lyrics over photos and the photos themselves.
 */
export async function timeStepsAtReleases(app: App, photos: readonly string[]): Promise<number[]> {
  const { page } = app;
  const designs = photos.slice(0, DESIGNS).map((src, index) => ({ id: `over-photo-${index}`, src }));
  for (const { id, src } of designs) await saveSongPreset(page, id, { type: 'image', src });

  const outputs = await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
  await stampKeyPresses(page);
  await stampReleases(page);
  await setService(
    page,
    designs.map(({ id }, index) => lyricSlide(`Line ${index + 1}\nsung over a photo`, id)),
    photos.map(photoSlide),
  );
  await timePress(page, outputs, 'Home');

  const step = createWalk(page, outputs, designs.length + photos.length);
  const walkOn = async () => {
    for (let walked = 0; walked < STEPS_BEFORE_REST; walked++) await step();
  };

  await walkOn();
  await page.waitForFunction(() => globalThis.releasedAt > pressedAt);
  const restMs = await page.evaluate(() => releasedAt - pressedAt);

  const latencies: number[] = [];
  for (const pressMs of Array.from({ length: ROUNDS }, () => PRESSES_MS).flat()) {
    await walkOn();
    const sinceStep = await page.evaluate(() => performance.timeOrigin + performance.now() - pressedAt);
    await delay(restMs + pressMs - sinceStep);
    latencies.push(await step());
  }
  return latencies;
}
