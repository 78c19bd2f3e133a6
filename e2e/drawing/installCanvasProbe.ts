/*
 * Bundles the canvas probe once per process and runs it in the given page.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { bundlePageScript } from '../../scripts/build/bundles';
import { ROOT } from '../../scripts/build/project';

/**
 * The process id keeps parallel workers from writing to the same file.
 */
const BUNDLE = join(ROOT, '.cache', 'canvas-probe', `${process.pid}.js`);

let bundled: Promise<void> | undefined;

/** Gives the page the global `canvasProbe`. */
export async function installCanvasProbe(page: Page): Promise<void> {
  bundled ??= bundlePageScript('e2e/drawing/canvasProbe.tsx', BUNDLE);
  await bundled;

  // A page has no `process`, so the bundle gets one as an argument.
  await page.evaluate(
    `((process) => {${readFileSync(BUNDLE, 'utf8')}\n})({ env: { NODE_ENV: 'production' } })`,
  );
}
