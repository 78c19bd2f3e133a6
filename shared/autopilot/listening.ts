/** Where the speech comes from. */
export const INPUT_SOURCES = ['local-mic', 'mobile-mic', 'off'] as const;
export type InputSource = (typeof INPUT_SOURCES)[number];

/** A verse that was heard less clearly is listed, but not shown unasked. */
export const CLEAR_CONFIDENCE = 0.6;

/** How listening with this computer's microphone fares. */
export type ListeningStatus =
  | { status: 'idle' }
  | { status: 'connecting'; provider: string }
  | { status: 'listening'; provider: string; fallbackReady: false }
  | { status: 'reconnecting'; message?: string }
  | { status: 'error'; message: string };

/** A verse that was heard, with its words from the Bible on this computer. */
export interface VersePayload {
  id: string;
  verse_reference: {
    book: string;
    chapter: number;
    verseStart: number;
    verseEnd?: number;
    display_text: string;
  };
  verse_text: string;
  context_filter: { verdict: 'show'; confidence: number };
  /** In whole seconds. */
  detection_timestamp: number;
  transcription: { text: string; confidence: number; timestamp_start: 0; timestamp_end: 0 };
  pipeline_metadata: {
    /** The latter for the first words of a verse in a passage that was announced before. */
    model_used: 'unified-pipeline' | 'group-fingerprint';
    processing_time_ms: 0;
    audio_segment_duration_ms: 0;
  };
  /** A later detection may replace it, with a higher `revision_id`. */
  provisional?: boolean;
  revision_id?: number;
}

export interface VerseGroupMember {
  /** Stays the same when groups merge. A `VersePayload` of this verse has it too. */
  id: string;
  verseNumber: number;
  displayText: string;
  verseText: string;
  confidence: number;
}

/** A passage that was announced as a whole, and is read verse by verse. */
export interface VerseGroupPayload {
  groupId: string;
  book: string;
  chapter: number;
  verseStart: number;
  verseEnd: number;
  displayText: string;
  /** One for each verse, in order. */
  members: VerseGroupMember[];
  detectedAt: number;
}
