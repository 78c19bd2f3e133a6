/*
 * Turns a slide into the preset it is shown with, narrowed to one output, and names the layout for
 * a slide that has none. Loading, with its fallbacks, is left to loadSlidePreset.
 */
import type { PresetDocument } from '@shared/presets/document';
import { livestreamLayoutOf } from '@shared/presets/layouts/layoutIds';
import { narrowToLayout } from '@shared/presets/layouts/scriptureLayout';
import type { PresetSlide } from '@shared/presets/library/effectivePreset';
import type { SlideKind, SlideV3 } from '@shared/timeline/slide';
import { loadSlidePreset } from './loadSlidePreset';

type Output = 'MAIN' | 'STREAM';
type ResolvableSlide = PresetSlide & Partial<Pick<SlideV3, 'id' | 'layout'>>;

const LAYOUT_BY_KIND: Partial<Record<SlideKind, string>> = {
  verse: 'verse',
  passage: 'passage',
  songLyrics: 'lyrics',
  songTitle: 'song-title',
};

export const PresetResolver = {
  /** The slide's preset, with the nodes of the slide's layout on that output as its `nodes`. */
  async resolve(slide: ResolvableSlide, output: Output = 'MAIN'): Promise<PresetDocument> {
    const { preset } = await loadSlidePreset(slide, slide.id);
    // Without a layout the result is a copy with no nodes, so the loaded preset keeps its own.
    return slide.layout ? narrowToLayout(preset, slide.layout, output) : { ...preset, nodes: [] };
  },

  inferLayoutFromKind(kind: SlideKind, output: Output = 'MAIN'): string | undefined {
    if (kind === 'preset' || kind === 'media') return undefined;

    // A kind missing from the table, such as 'slide' or 'plain-text', gets 'body'.
    const layout = LAYOUT_BY_KIND[kind] ?? 'body';
    return output === 'STREAM' ? livestreamLayoutOf(layout) : layout;
  },
};
