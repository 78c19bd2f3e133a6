import type { SlideV3 } from '../timeline/slide';

export interface SlideTransition {
  type: 'fade' | 'cut';
  durationMs: number;
  easing: string;
}

/** A slide in the form that the present pipeline reads. It need not be in the timeline. */
export interface LiveSlide extends Omit<SlideV3, 'id'> {
  /** Absent for a slide that was made only to be shown. */
  id?: string;
  /** The library item of a media slide, by which a spoilt path can be found again. */
  originalMediaId?: string;
  transition?: SlideTransition;
}

/** The id under which a slide is presented, cached and traced. */
export function presentationSlideId(slide: LiveSlide): string {
  if (slide.id) return slide.id;

  switch (slide.kind) {
    case 'verse':
      return `verse-${slide.ref}-${slide.version}`;
    case 'songTitle':
      return `song-title-${slide.title}`;
    case 'songLyrics':
      return `song-lyrics-${slide.content?.split('\n')[0]?.slice(0, 20) || 'unknown'}`;
    case 'media':
      return `media-${slide.relPath}`;
    case 'preset':
      return `preset-${slide.presetId || 'unknown'}`;
    case 'slide':
      return `slide-${slide.title || 'unknown'}`;
    default:
      return `slide-${Date.now()}-${Math.random()}`;
  }
}

export function isVideoSlide(slide: LiveSlide | null): boolean {
  if (slide?.kind !== 'media') return false;
  return slide.mediaType === 'video' || /\.(mp4|mov|m4v|webm|avi|mkv)$/i.test(slide.relPath ?? '');
}
