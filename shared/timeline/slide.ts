import type { MergedSlideData } from '../presets/merge/mergedData';
import type { TextElement } from '../slides/textElement';
import type { StoredContentPayload } from './payload';
import type { LayoutIntent, SlideContent, SourceKind } from './slideContent';

export const SLIDE_KINDS = [
  'verse',
  'passage',
  'songTitle',
  'songLyrics',
  'media',
  'preset',
  'plain-text',
  'slide',
  'BLACKOUT',
  'CLEAR',
] as const;

export type SlideKind = (typeof SLIDE_KINDS)[number];

export type VariantSlot = 'title' | 'body' | 'quote' | 'verse' | 'default';

export type TranslationSource = 'local' | 'online';

export type SlideMediaType = 'photo' | 'video';

/** The preset id of a media slide. It names no preset, but a slide without an id cannot be saved. */
export const MEDIA_PASSTHROUGH_PRESET_ID = 'media-passthrough';

/** What a slide of a deck knows beside its fields. */
export interface DeckSlideFacts {
  contentDocument?: SlideContent;
  sourceKind?: SourceKind;
  layoutIntent?: LayoutIntent;
  primaryType?: string;
  elements?: TextElement[];
  sectionTitle?: string;
  body?: string;
  quote?: string;
  reference?: string;
  version?: string;
  speakerNotes?: string;
  notes?: string;
  role?: string;
  duration?: number;
  /** The library deck section this group child came from. */
  sectionId?: string;
  /** The library deck that this single slide stands for. */
  sourceDeckId?: string;
}

/** An open bag of facts about a slide. Keys that are not listed here are kept as they are. */
export interface SlideMetadata extends DeckSlideFacts {
  // Copies of slide fields that have no column of their own.
  layout?: string;
  payload?: StoredContentPayload;
  subtitle?: string;
  variantSlot?: VariantSlot;
  resolvedTitle?: string;
  versionLabel?: string;
  translationSource?: TranslationSource;
  copyright?: string;
  ccli?: string;
  songNumber?: string;
  rotation?: number;
  textOmitted?: boolean;
  /** Looping was turned off. The stored flag cannot tell that from never chosen, which loops. */
  playsOnce?: true;

  // Slides of a song.
  isTitleSlide?: boolean;
  slideIndex?: number;
  sectionLabel?: string;
  sectionName?: string;
  isMultiBar?: boolean;
  preferQuoteRole?: boolean;
  artist?: string;
  lyricLines?: string[];

  // Scripture.
  /** Imported from another program: never sealed and never sent to the cloud. */
  keepOnThisComputer?: boolean;
  /** When licensed online text was fetched (ISO 8601). */
  scriptureFetchedAt?: string;
  /** The licensed text was removed by policy and is not to be fetched again. */
  scriptureTextRemoved?: boolean;
  book?: string;
  chapter?: number;
  verse?: number;

  [key: string]: unknown;
}

/** One presentable slide, standing alone in the timeline or belonging to a group. */
export interface SlideV3 {
  id: string;
  kind: SlideKind;
  presetId: string;
  layout?: string;
  title?: string;
  /** What the slide says. Every other form of its words is made from this one. */
  content?: string;
  ref?: string;
  version?: string;
  versionLabel?: string;
  translationSource?: TranslationSource;
  copyright?: string;
  ccli?: string;
  songNumber?: string;
  subtitle?: string;
  resolvedTitle?: string;
  variantSlot?: VariantSlot;
  payload?: StoredContentPayload;
  originalType?: string;
  /** Relative to the data folder, always with forward slashes. */
  relPath?: string;
  mediaId?: string;
  mediaType?: SlideMediaType;
  loopVideo?: boolean;
  thumbnailUrl?: string;
  resolvedPresetId?: string;
  parentId?: string;
  slideIndex?: number;
  metadata?: SlideMetadata;
  /** The licensed verse text is absent on this computer and must be fetched again. */
  textOmitted?: boolean;
  /** Read from old rows only. */
  fit?: 'contain' | 'cover' | 'fill' | 'none' | 'scale-down';
  /** Read from old rows only. */
  rotation?: number;
  createdAt?: number;
  updatedAt?: number;

  // The rest lives in the page and is never stored.
  type?: 'CHILD_SLIDE' | 'VERSE' | 'Songs' | 'PRESET';
  quote?: string;
  parentGroupId?: string;
  speakerNotes?: string;
  /** The slide's text in its preset, ready to draw. Never stored. */
  mergedData?: MergedSlideData;
}
