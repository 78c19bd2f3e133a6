/*
 * Measures how the design editor copes with a crowded design: opening it, dragging a node and
 * pasting many lines. `timeOpening` and `timeDragFrames` wait inside the page for the next click
 * or press, so each has to be started together with the gesture it measures. The steps build on
 * one another in a single window, from the saved design to the open text.
 */
import type { Page } from '@playwright/test';
import type { PresetNode } from '@shared/presets/node';
import { App } from '../e2e/harness/App';
import {
  boxOf,
  canvasOf,
  dragBy,
  editLook,
  openPresetManager,
  pasteText,
  presetEditor,
} from '../e2e/support/editor';
import { skipSampleService } from '../e2e/support/liveService';
import { percentile, report } from './harness/measure';

const NODE_COUNT = 100;
const DRAG_STEPS = 120;
const PASTED_LINES = 300;

/**
 * A grid of ten by ten whose boxes do not touch, being 0.08 wide at steps of 0.1. Node 44 is a
 * shape at 0.4, 0.4, and node 45 beside it is a text, which is why one is dragged and the other
 * typed into.
 */
const nodes = Array.from(
  { length: NODE_COUNT },
  (_, index): PresetNode => ({
    ...{ id: `node-${index}`, type: index % 2 === 0 ? 'shape' : 'text', zIndex: index },
    ...{ x: (index % 10) / 10, y: Math.floor(index / 10) / 10, width: 0.08, height: 0.08 },
    ...{ text: `Box ${index}`, fontSize: 32, fill: index % 2 === 0 ? '#3B82F6' : '#FFFFFF' },
  }),
);

/** From the next click to the first frame that has every node. */
function timeOpening(page: Page): Promise<number> {
  return page.evaluate(async (count) => {
    // Listens on the window in the capture phase, ahead of the handlers on the elements below it.
    const click = await new Promise<Event>((resolve) =>
      addEventListener('click', resolve, { once: true, capture: true }),
    );
    while (document.querySelectorAll('.editor-node').length < count) await new Promise(requestAnimationFrame);

    // Frame callbacks run before the browser paints, so a timeout is added to get past that. The
    // event's time stamp is on the same clock as `performance.now()`, so a delay before the
    // handlers ran is counted too.
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - click.timeStamp;
  }, NODE_COUNT);
}

/** The length of each frame from the next press to its release. */
function timeDragFrames(page: Page): Promise<number[]> {
  return page.evaluate(async () => {
    const frames: number[] = [];
    const release = new AbortController();
    await new Promise((resolve) => addEventListener('pointerdown', resolve, { once: true, capture: true }));
    addEventListener('pointerup', release.abort.bind(release), { once: true, capture: true });

    // Frames at 100, 116 and 149 ms give lengths of 16 and 33. The signal is looked at between
    // frames, so the one during which the release comes still counts.
    for (let last = await new Promise(requestAnimationFrame); !release.signal.aborted; ) {
      const now = await new Promise(requestAnimationFrame);
      frames.push(now - last);
      last = now;
    }
    return frames;
  });
}

/** From pasting lines over those in the open text until they are painted. */
async function timePaste(page: Page, line: string): Promise<number> {
  // Selects all the text, so that the paste replaces it instead of adding to it.
  await page.keyboard.press('ControlOrMeta+a');
  // Measured from outside the page, so the trips to the browser and back are included.
  const start = performance.now();
  await pasteText(page, Array.from({ length: PASTED_LINES }, (_, index) => `${line} ${index}`).join('\n'));
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
  return performance.now() - start;
}

/** Every write of a gesture is an undo step of its own. */
async function countWrites(page: Page): Promise<number> {
  const undo = presetEditor(page).getByRole('button', { name: 'Undo last change' });
  let steps = 0;

  // Takes back each step that it counts, until the button is gone. The design is then as it was
  // before the drag, so the node's position has to be checked earlier.
  for (; await undo.isVisible(); steps++) await undo.click();
  return steps;
}

const app = new App();

try {
  skipSampleService(app);
  const page = await app.launch();
  await page.evaluate(
    (nodes) => window.appAPI.presets.save({ id: 'busy', name: 'Busy', category: 'slide', nodes }),
    nodes,
  );
  await openPresetManager(page);

  // The timer comes first in the list, so its listener is asked for before the click that it waits
  // for. The drag below is paired in the same way.
  const [openingMs] = await Promise.all([timeOpening(page), editLook(page, 'Busy')]);
  report(`opening a design of ${NODE_COUNT} nodes`, openingMs, 'ms', { atMost: 500 });

  const dragged = canvasOf(page).locator('[data-node-id="node-44"]');
  const before = await boxOf(dragged);
  const [frames] = await Promise.all([
    timeDragFrames(page),
    dragBy(dragged, { x: 300, y: 180 }, { steps: DRAG_STEPS }),
  ]);
  // A drag that missed the node would yield quick frames and no writes, and so pass both limits.
  if ((await boxOf(dragged)).x === before.x) throw new Error('The node was not dragged');

  report('a frame of a drag, p95', percentile(frames, 95), 'ms', { atMost: 33 });
  report('writes of the design for that drag', await countWrites(page), 'writes', { atMost: 1 });

  await canvasOf(page).locator('[data-node-id="node-45"]').dblclick();
  // Only fills the text with 300 lines, and its time is not used. The second paste is the one
  // measured, as it has as many lines to replace.
  await timePaste(page, 'Notice');
  const pasteMs = await timePaste(page, 'Psalm');
  report(`pasting ${PASTED_LINES} lines over as many`, pasteMs, 'ms', { atMost: 300 });
} finally {
  await app.dispose();
}
