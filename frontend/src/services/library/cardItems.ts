/*
 * Maps songs, decks and media of the library to one card shape that the browser can show and the
 * timeline can take as a drop. Each mapper is pure, and puts what a drop needs beside the texts:
 * the whole song, the deck's group data or content, or the media paths.
 */
import { MEDIA_URL_PREFIX } from '@shared/media/libraryLayout';
import type { MediaItem } from '@shared/media/mediaItem';
import type { LyricSlide, SongData } from '@shared/song/song';
import type { DeckLibraryItem } from '@/services/slides/deckTimelineSlides';
import type { DroppableCard } from '@/services/timeline/drops/browserItemToSlideData';

const EXCERPT_LINES = 3;

/** What one card of the library shows and carries. */
export interface BrowserCardItem extends DroppableCard {
  kind: 'verse' | 'verse-group' | 'song' | 'slide' | 'sermon' | 'media';
  title: string;
  /** Quiet text under the title. */
  subtitle?: string;
  /** Left out, a text card follows the default preset of its kind. */
  ownPresetId?: string;
  slideCount?: number;
  media?: MediaItem;
}

/**
 * Blank lines are dropped before the cut, so they don't use up the excerpt: "A", "", "B", "C", "D"
 * gives A, B and C. Without any words the result is undefined rather than an empty string.
 */
export function firstLyricLines(slides: readonly LyricSlide[]): string | undefined {
  const lines = slides.flatMap((slide) => slide.lines).filter((line) => line.trim());
  return lines.slice(0, EXCERPT_LINES).join('\n') || undefined;
}

export function songCardItem(song: SongData): BrowserCardItem {
  return {
    id: song.id,
    kind: 'song',
    title: song.title,
    subtitle: song.artist,
    excerpt: firstLyricLines(song.slides),
    ownPresetId: song.defaultPreset,
    meta: { songData: song },
  };
}

export function deckCardItem(deck: DeckLibraryItem): BrowserCardItem {
  const card = { id: deck.id, title: deck.title, ownPresetId: deck.slideData.presetId };

  return deck.type === 'GROUP'
    ? { ...card, kind: 'sermon', groupData: deck.groupData, slideCount: deck.groupData.totalSlides }
    : { ...card, kind: 'slide', content: deck.slideData.content };
}

export function mediaCardItem(media: MediaItem): BrowserCardItem {
  // A missing thumbnail path stays as it is instead of becoming a bare prefix, and a type other
  // than photo counts as video.
  const { id, name, relPath, thumbRelPath } = media;

  return {
    id,
    kind: 'media',
    title: name,
    thumbnail: thumbRelPath && MEDIA_URL_PREFIX + thumbRelPath,
    media,
    meta: {
      mediaType: media.type === 'photo' ? 'image' : 'video',
      relPath,
      thumbRelPath,
      originalMediaId: id,
    },
  };
}
