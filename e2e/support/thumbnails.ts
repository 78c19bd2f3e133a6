/*
 * Builds small designs and has them captured through the app's own API, and gives tests a handle
 * on the oven's page. The oven runs in a browser of its own, so it is reached by a debugging
 * address and not through the app's page.
 */
import type { Page } from '@playwright/test';
import type { PresetNode } from '@shared/presets/node';
import type { CapturedDesign } from '@shared/thumbnails/capture';
import type { App } from '../harness/App';
import { captureDebuggingAddress, Desktop } from '../harness/Desktop';
import { waitFor } from '../harness/waitFor';

const FULL_CANVAS = { x: 0, y: 0, width: 1, height: 1, zIndex: 0 };

/** Starts the oven with a capture, and answers its page. */
export async function openOven(app: App): Promise<Page> {
  // The capture comes first, because the address awaited next belongs to the browser that it
  // starts.
  await captureStill(app.page, 'warm-up', designOver({ fill: '#FF0000' }));

  const address = await waitFor("the oven's browser", () => captureDebuggingAddress(app.dataFolder));
  const desktop = await Desktop.connect(address);
  app.problems.watchPages(desktop.context);
  return desktop.window('preset-oven');
}

/** White words over a colour or a library picture. */
export function designOver(background: Pick<PresetNode, 'fill' | 'src'>): CapturedDesign {
  const words: PresetNode = {
    ...{ id: 'words', type: 'text', text: 'Be still, and know', x: 0.1, y: 0.3, width: 0.8, height: 0.4 },
    ...{ zIndex: 200, fontFamily: 'Lora', fontSize: 120, fill: '#FFFFFF', align: 'center' },
  };

  // A background with a picture becomes an image, any other a shape. It stays first in the list,
  // so a caller can drop it with slice(1) and keep the words.
  return {
    nodes: [
      { id: 'background', type: background.src ? 'image' : 'shape', ...FULL_CANVAS, ...background },
      words,
    ],
  };
}

export function captureStill(page: Page, presetId: string, design: CapturedDesign) {
  return page.evaluate(({ presetId, design }) => window.appAPI.preset.captureThumbnail(presetId, design), {
    presetId,
    design,
  });
}
