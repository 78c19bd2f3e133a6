import type { SongData } from '@shared/song/song';
import type { SlideMetadata, SlideV3, TranslationSource } from '@shared/timeline/slide';

/** One verse of a dragged passage. Its text may still have to be fetched. */
interface DropVerse {
  id: string;
  ref?: string;
  title?: string;
  text?: string;
  content?: string;
  version?: string;
  translationSource?: TranslationSource;
  copyright?: string;
  fums_token?: string;
  fetched_at?: string;
  metadata?: Pick<SlideMetadata, 'book' | 'chapter' | 'verse'>;
}

type SlideFields =
  | 'id'
  | 'title'
  | 'thumbnailUrl'
  | 'originalType'
  | 'ref'
  | 'content'
  | 'version'
  | 'versionLabel'
  | 'copyright'
  | 'layout'
  | 'presetId'
  | 'metadata'
  | 'relPath'
  | 'mediaType'
  | 'fit'
  | 'loopVideo'
  | 'songNumber';

/** What a drag from the library, or a card's quick action, carries. */
export interface DropSlideData extends Partial<Pick<SlideV3, SlideFields>> {
  /** "VERSE", "Songs", "Media", "Slide", "GROUP" or "UNKNOWN". */
  type?: string;
  /** A slide kind or a group kind. */
  kind?: string;
  text?: string;
  /** "online", or anything else for verse text stored on this computer. */
  source?: string;
  fums_token?: string;
  fetched_at?: string;
  originalMediaId?: string;
  thumbRelPath?: string;
  songData?: SongData;
  children?: DropVerse[];
  sermonChildren?: SlideV3[];
  totalSlides?: number;
}

export const isSermonGroupItem = ({ type, kind }: DropSlideData) => type === 'GROUP' && kind === 'SERMON';

export const isScriptureGroupItem = ({ type, kind }: DropSlideData) =>
  type === 'GROUP' && kind === 'SCRIPTURE';

export const isSongLyricsSlide = ({ type, kind }: DropSlideData) => kind === 'songLyrics' || type === 'Songs';

const isMediaItem = ({ kind }: { kind?: string }) => kind === 'media';

export const isVerseItem = ({ type, kind, originalType }: DropSlideData) =>
  kind === 'verse' || type === 'VERSE' || originalType === 'VERSE';

export function dropTelemetrySource(data: DropSlideData): string {
  const { type = '', kind } = data;
  if (isVerseItem(data)) return 'verse-browser';
  if (isSongLyricsSlide(data)) return 'song-browser';
  if (isMediaItem(data) || ['IMAGE', 'VIDEO', 'PHOTO'].includes(type)) return 'media-browser';
  if (kind === 'slide' || kind === 'plain-text' || type.toUpperCase() === 'SLIDE') return 'slide-browser';
  return type === 'GROUP' ? 'group-browser' : 'sidebar';
}
