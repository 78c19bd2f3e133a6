import type { Page } from '@playwright/test';
import type { PresetNode } from '@shared/presets/node';
import type { App } from '../harness/App';
import { PROJECTOR } from '../harness/displays';
import { expect } from '../harness/test';
import { canvasOf, editLook, openPresetManager } from '../support/editor';
import { shownLayer } from '../support/live';
import { lyricSlide, setService } from '../support/liveService';
import { connectScreen } from '../support/screens';
import { slideCard } from '../support/timeline';

export const WORDS: PresetNode = {
  ...{ id: 'words', type: 'text', role: 'song-lyrics', text: 'Amazing grace', zIndex: 200 },
  ...{ x: 0.1, y: 0.02, width: 0.8, height: 0.15, fontSize: 80, fill: '#FFFFFF' },
};
export const CREDIT: PresetNode = {
  ...WORDS,
  id: 'credit',
  role: 'song-copyright',
  text: 'CCLI',
  y: 0.9,
  height: 0.08,
  fontSize: 24,
};

export const handle = (page: Page, id: string) => page.locator(`[data-resize-handle="${id}"]`);
/**
 * Searches the canvas alone, so the same node drawn elsewhere on the page is not matched.
 */
export const nodeById = (page: Page, id: string) => canvasOf(page).locator(`[data-node-id="${id}"]`);

/** Stores a song design with these nodes behind its words, and opens it in the editor. */
export async function editDesign(page: Page, ...behind: PresetNode[]): Promise<void> {
  // The nodes are stacked in the order given, 0, 1 and so on, and a zIndex of their own is
  // overwritten. That keeps them below the words, which have 200.
  const nodes = [...behind.map((node, zIndex) => ({ ...node, zIndex })), WORDS, CREDIT];
  await page.evaluate(
    (nodes) =>
      window.appAPI.presets.save({
        id: 'look',
        name: 'Look',
        category: 'song',
        canvasBackground: '#000000',
        nodes,
      }),
    nodes,
  );
  await openPresetManager(page);
  await editLook(page, 'Look');
}

export async function presentWith(app: App, presetId: string): Promise<Page> {
  const main = await connectScreen(app, PROJECTOR, 'Audience screen');
  await setService(app.page, [lyricSlide('Holy', presetId)]);
  await slideCard(app.page, 'Holy').click();
  // Waits until the words have arrived, so the caller can examine the returned window straight
  // away.
  await expect(shownLayer(main)).toContainText('Holy');
  return main;
}
