import type { SlideV3 } from './slide';

/** A slide from outside, which may hold its words under an older name. */
type IncomingSlide = SlideV3 & Partial<Record<'text' | 'lyrics' | 'lyricLines', unknown>>;

/** The slide with its words in `content`, and nowhere else. */
export function gatherWords({ text, lyrics, lyricLines, ...slide }: IncomingSlide): SlideV3 {
  const lines = Array.isArray(lyricLines) ? lyricLines.join('\n') : undefined;
  const words = [slide.content, text, lyrics, lines].find((value) => typeof value === 'string' && value);
  return typeof words === 'string' ? { ...slide, content: words } : slide;
}
