import type { SharedItem } from '../sync/sharedId';
import type { SlideMetadata } from '../timeline/slide';
import type { TextElement } from './textElement';

export type SectionRole = 'title' | 'subtitle' | 'body' | 'quote';

/** One slide of a library deck. */
export interface SlideSection {
  id: string;
  /** The slide's primary text. */
  text: string;
  role?: SectionRole;
  title?: string;
  subtitle?: string;
  body?: string;
  quote?: string;
  speakerNotes?: string;
  /** Seconds. */
  duration?: number;
  /** Kept in the deck, but never put on the timeline. */
  muted?: boolean;
  mutedReason?: string;
  textOmitted?: boolean;
  metadata?: SlideMetadata;
}

interface DeckMetadata {
  /** ISO 8601 text, or epoch milliseconds in older records. */
  createdAt?: string | number;
  updatedAt?: string | number;
  tags?: string[];
  splitPattern?: string;
  /** As of a song. */
  importFingerprint?: string;
}

/** A deck of the Slides library. */
export interface PlainTextSlideData extends SharedItem {
  /** The texts of all sections, joined by blank lines. */
  content?: string;
  slides?: SlideSection[];
  presetId?: string;
  textOmitted?: boolean;
  /** As of a song. */
  cloudVersion?: string;
  metadata?: DeckMetadata;
}

/** A deck slide in the form in which it is designed and edited. */
export interface SmartSlideCard {
  id: string;
  elements: TextElement[];
  order: number;
  wordCount: number;
  suggestedDuration?: number;
  /** The type of the element that leads the slide. */
  primaryType?: string;
  sectionTitle?: string;
  muted?: boolean;
  mutedReason?: string;
}

/** What a deck's `content` holds. */
export function deckSummary(sections: readonly SlideSection[]): string {
  return sections
    .map((section) => section.text)
    .filter(Boolean)
    .join('\n\n');
}
