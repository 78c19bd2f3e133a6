import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import type { App } from '../../e2e/harness/App';
import { largestMib, pageProcessIds } from '../harness/pageMemory';

const MB = 1024 * 1024;

/** Long enough for a fade to end and for what it replaced to be let go. */
const SETTLE_MS = 5000;

const MAIN_PROCESS_READINGS = 5;

export interface Holding {
  what: string;
  amount: number;
  unit: string;
}

/** Asks the heap, so that an element that has left its document and is still held counts too. */
async function countVideoElements(window: Page): Promise<number> {
  const session = await window.context().newCDPSession(window);
  const { result } = await session.send('Runtime.evaluate', { expression: 'HTMLVideoElement.prototype' });
  const { objects } = await session.send('Runtime.queryObjects', {
    prototypeObjectId: result.objectId ?? '',
  });
  const count = await session.send('Runtime.callFunctionOn', {
    objectId: objects.objectId,
    functionDeclaration: 'function () { return this.length }',
  });

  await session.detach();
  return count.result.value;
}

/** The least of several readings: buffers of work that has just ended, such as a save, are let go of a little later. */
async function measureMainProcess(app: App): Promise<{ heapAndBuffers: number; resident: number }> {
  const readings: NodeJS.MemoryUsage[] = [];
  while (readings.length < MAIN_PROCESS_READINGS) {
    readings.push(await app.mainProcessMemory());
    await delay(1000);
  }

  return {
    heapAndBuffers: Math.min(...readings.map(({ heapUsed, external }) => heapUsed + external)),
    resident: Math.min(...readings.map(({ rss }) => rss)),
  };
}

/** What the program holds on to at rest. The outputs share the workspace's process, so its counters cover them. */
export async function measureHoldings(app: App): Promise<Holding[]> {
  await delay(SETTLE_MS);

  let videos = 0;
  for (const window of [app.page, ...app.outputs()]) videos += await countVideoElements(window);

  const session = await app.desktop.context.newCDPSession(app.page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  await session.detach();

  const main = await measureMainProcess(app);
  return [
    { what: "the page's heap", amount: usedSize / MB, unit: 'MB' },
    { what: 'DOM nodes', amount: nodes, unit: 'nodes' },
    { what: 'listeners', amount: jsEventListeners, unit: 'listeners' },
    { what: 'video elements', amount: videos, unit: 'elements' },
    { what: "the main process's heap and buffers", amount: main.heapAndBuffers / MB, unit: 'MB' },
    { what: "the main process's resident memory", amount: main.resident / MB, unit: 'MB' },
  ];
}

/**
 * Pixels, decoders and caches, which lie outside the heap. For as long as a test is attached, the page also keeps
 * a copy of every file that it has loaded, which goes with the first collection after the test has let go.
 */
export async function measureResidentPage(app: App): Promise<Holding> {
  const page = await app.reconnect();
  await page.requestGC();
  await delay(SETTLE_MS);

  const amount = await largestMib(await pageProcessIds(app));
  return { what: "the page's resident memory", amount, unit: 'MiB' };
}
