import type { PresetDocument } from '@shared/presets/document';
import { listLayoutPages } from '@shared/presets/layouts/layoutPages';
import { withTimeout } from '@shared/utils/withTimeout';
import { remergeTimelineSlides } from '@/services/presets/timelineRemerge';
import { usePresetStore } from '@/stores/presets/presetStore';
import { fontVariantsOf, loadFont } from '@/utils/drawing/fonts/fontLoader';
import { createRendererLogger } from '@/utils/logger';

const FONT_WAIT_MS = 1000;

const logger = createRendererLogger('PrepareSlides');

/** Loads the presets' fonts, so that no text reflows on a screen. A font that is slow is not waited for. */
async function warmPresetFonts(presets: Iterable<PresetDocument>): Promise<void> {
  const nodes = [...presets].flatMap((preset) =>
    [preset, ...listLayoutPages(preset.layouts)].flatMap((page) => page.nodes),
  );
  const loads = fontVariantsOf(nodes).map((variant) => loadFont(variant));

  await withTimeout(Promise.all(loads), FONT_WAIT_MS, { fallback: null });
}

/** Makes the service's slides ready to go on a screen: their presets, merged text and fonts. Never rejects. */
export async function prepareSlides(): Promise<void> {
  try {
    await remergeTimelineSlides();
    await warmPresetFonts(usePresetStore.getState().presetCache.values());
  } catch (error) {
    logger.error('Eager merge migration failed (non-critical)', error);
  }
}
