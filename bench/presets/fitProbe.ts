import type { PresetNode } from '@shared/presets/node';
import { fontVariantsOfText, loadFont } from '@/utils/drawing/fonts/fontLoader';
import { fitTextToBox } from '@/utils/drawing/text/fitTextToBox';

declare global {
  /** Fits each text into the box, which is in pixels, and answers the time and the size of each fit. */
  var timeTextFits: (box: PresetNode, texts: string[]) => Promise<{ ms: number; fontSize?: number }[]>;
}

globalThis.timeTextFits = async (box, texts) => {
  await Promise.all(fontVariantsOfText(box).map((variant) => loadFont(variant)));

  return texts.map((text) => {
    const startedAt = performance.now();
    const { fontSize } = fitTextToBox({ ...box, role: box.role, text });
    return { ms: performance.now() - startedAt, fontSize };
  });
};
