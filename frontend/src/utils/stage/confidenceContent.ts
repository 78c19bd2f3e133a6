/*
 * Decides what text each element of a stage display shows for the content that is live. Content is
 * a union told apart by activeType. textsOf turns it into texts by role, and getContentForRole
 * picks one, falling back to an idle text and then to an empty string. The progress of media is a
 * number and is worked out separately.
 */
import { clamp } from '@shared/utils/clamp';
import { formatPlaybackTime } from '../live/playbackTime';
import type { ConfidenceRole } from './confidenceNode';

interface VerseContent {
  activeType: 'verse';
  reference?: string;
  text?: string;
  version?: string;
  nextReference?: string;
  nextText?: string;
}

interface SongContent {
  activeType: 'song';
  title?: string;
  lyrics?: string;
  section?: string;
  slideNumber: number;
  totalSlides: number;
  nextLyrics?: string;
}

interface SlideContent {
  activeType: 'slide';
  title?: string;
  body?: string;
  slideNumber: number;
  totalSlides: number;
  nextTitle?: string;
  nextBody?: string;
  notes?: string;
}

/**
 * Both times are in seconds. The display texts and the played percentage are derived from them.
 */
export interface MediaContent {
  activeType: 'media';
  type: 'video' | 'image';
  title?: string;
  /** A library path or an address. */
  url?: string;
  positionSeconds: number;
  durationSeconds: number;
  isPlaying: boolean;
}

/** What feeds the elements of a stage display. */
export type ConfidenceContent =
  VerseContent | SongContent | SlideContent | MediaContent | { activeType: 'blank' };

/**
 * The mapped type ties each key to its own kind of content, so a new kind will not compile without
 * a sample.
 */
export const SAMPLE_CONTENT: { [Content in ConfidenceContent as Content['activeType']]: Content } = {
  verse: {
    activeType: 'verse',
    reference: 'Psalm 23:1',
    text: 'The LORD is my shepherd; I shall not want.',
    version: 'KJV',
    nextReference: 'Psalm 23:2',
    nextText: 'He maketh me to lie down in green pastures.',
  },
  song: {
    activeType: 'song',
    title: 'Amazing Grace',
    lyrics: 'Amazing grace, how sweet the sound\nThat saved a wretch like me',
    section: 'Verse 1',
    slideNumber: 2,
    totalSlides: 9,
    nextLyrics: 'I once was lost, but now am found\nWas blind, but now I see',
  },
  slide: {
    activeType: 'slide',
    title: 'Welcome',
    body: 'We are glad that you are here.',
    slideNumber: 1,
    totalSlides: 4,
    nextTitle: 'Announcements',
    nextBody: 'Coffee is served after the service.',
    notes: 'Greet the visitors.',
  },
  media: { activeType: 'media', type: 'video', positionSeconds: 45, durationSeconds: 180, isPlaying: false },
  blank: { activeType: 'blank' },
};

export function playedPercentage(content: ConfidenceContent): number {
  // Media without a known length, such as an image with a duration of 0, counts as not played,
  // which also avoids dividing by zero.
  if (content.activeType !== 'media' || content.durationSeconds <= 0) return 0;
  // The sample's 45 of 180 seconds give 25. The clamp holds a position past the end at 100.
  return clamp((content.positionSeconds / content.durationSeconds) * 100, 0, 100);
}

type RoleTexts = Partial<Record<ConfidenceRole, string>>;

/**
 * The number is shown as given, so it must already count from one.
 */
const slidePosition = (number: number, total: number) => `Slide ${number} of ${total}`;

/** For elements of the media and notes, on a display made for another kind of content. */
const IDLE_TEXTS: RoleTexts = {
  'media-position': '0:00',
  'media-duration': '0:00',
  'media-remaining': '0:00 remaining',
  'presenter-notes': 'No presenter notes',
};

/**
 * Roles that a kind of content does not fill are left out or undefined, and getContentForRole
 * treats both alike.
 */
function textsOf(content: ConfidenceContent): RoleTexts {
  switch (content.activeType) {
    case 'verse':
      return {
        'current-title': content.reference,
        'current-content': content.text,
        'current-meta': content.version,
        'next-title': content.nextReference,
        'next-content': content.nextText,
      };
    case 'song':
      return {
        'current-title': content.title,
        'current-content': content.lyrics,
        'next-content': content.nextLyrics,
        'song-section': content.section,
        'song-progress': slidePosition(content.slideNumber, content.totalSlides),
      };
    case 'slide':
      // Empty notes become undefined, because an empty string would stop the fallback to the idle
      // text.
      return {
        'current-title': content.title,
        'current-content': content.body,
        'current-meta': slidePosition(content.slideNumber, content.totalSlides),
        'next-title': content.nextTitle,
        'next-content': content.nextBody,
        'presenter-notes': content.notes || undefined,
      };
    case 'media':
      // The remaining time is worked out before it is formatted: 180 - 45 leaves 135 seconds.
      return {
        'current-title': content.title,
        'media-position': formatPlaybackTime(content.positionSeconds),
        'media-duration': formatPlaybackTime(content.durationSeconds),
        'media-remaining': `${formatPlaybackTime(content.durationSeconds - content.positionSeconds)} remaining`,
      };
    case 'blank':
      // Even here the media and notes elements show their idle texts.
      return {};
  }
}

/** Nothing where the slide has nothing: a stand-in would be read aloud, or sung. */
export function getContentForRole(content: ConfidenceContent, role: ConfidenceRole): string {
  // Only undefined falls through, so an empty title stays empty. For a song, 'presenter-notes'
  // gives "No presenter notes", while 'current-meta' is in neither table and gives an empty
  // string.
  return textsOf(content)[role] ?? IDLE_TEXTS[role] ?? '';
}
