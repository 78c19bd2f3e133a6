import type { ContentType } from './contentRecord';
import type { SlideKind, SlideV3 } from './slide';

export function isScriptureKind(kind: unknown): boolean {
  return kind === 'verse' || kind === 'passage';
}

export function isSongKind(kind: unknown): boolean {
  return kind === 'songTitle' || kind === 'songLyrics';
}

export function isSongTitleSlide(slide: Pick<SlideV3, 'kind' | 'metadata'>): boolean {
  return slide.kind === 'songTitle' || slide.metadata?.isTitleSlide === true;
}

export function isTextOmitted(slide: Pick<SlideV3, 'textOmitted'>): boolean {
  return slide.textOmitted === true;
}

export function payloadTypeForKind({ kind }: { kind?: SlideKind }): ContentType {
  if (kind === 'media') return 'custom';
  if (kind === 'verse') return 'verse';
  return isSongKind(kind) ? 'song' : 'slide';
}
