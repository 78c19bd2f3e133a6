/*
 * Builds what the relay is sent about slides, verses and songs, with keyed codes in place of their
 * text. Slides and hints arrive already typed, while a follower request is unknown input and is
 * parsed first. Both paths make a word coder for the one call, so its memory of coded words ends
 * with that call and never mixes two keys.
 */
import {
  type CodedFollowerContext,
  type CodedHint,
  type CodedSlide,
  type PlainHint,
  type PlainSlide,
  plainFollowerContextSchema,
} from '@cloud/autopilot/context';
import { HASH_FORMAT_VERSION } from '@cloud/autopilot/protocol';
import { tokenizeFollowerWord } from '@shared/autopilot/tokenizeFollowerWord';
import {
  encodeHintFingerprint,
  encodeSlide,
  followerWordCoder,
  hashFollowerTrigram,
  slideWordCoder,
} from './autopilotHash';
import { FOLLOWER_STOPWORDS } from './wordLists';

export interface HashKey {
  /** Tells the relay which key the codes were made with. */
  hashKeyId: string;
  /**
   * Goes into the HMAC and is not copied into any result; the relay gets only the id.
   */
  hashKey: string;
}

/** No word of a slide or a verse is left in it. */
export function encodeContextBody(
  slides: PlainSlide[],
  hints: PlainHint[],
  key: string,
): { slides: CodedSlide[]; hints: CodedHint[] } {
  const code = slideWordCoder(key);

  // Fields are named one by one, so the text cannot slip through. References such as verseRef and
  // ref do go out as they are.
  return {
    slides: slides.map(({ key: slideKey, slideId, kind, position, verseRef, text }) => ({
      key: slideKey,
      slideId,
      kind,
      position,
      verseRef,
      ...encodeSlide(text, code),
    })),
    hints: hints.map(({ ref, text }) => ({ ref, fingerprintCode: encodeHintFingerprint(text, key) })),
  };
}

/** Null for a request that is malformed. */
export function encodeFollowerContext(
  request: unknown,
  { hashKeyId, hashKey }: HashKey,
): CodedFollowerContext | null {
  const context = plainFollowerContextSchema.safeParse(request).data;
  if (!context) return null;

  const codeWord = followerWordCoder(hashKey);
  // The text and trigrams are taken out by name and the other fields are spread as they stand, so
  // a new field with plain words in the schema would go out uncoded unless it is taken out here
  // too.
  return {
    hashKeyId,
    hashFormatVersion: HASH_FORMAT_VERSION,
    items: context.items.map(({ trigrams, ...item }) => ({
      ...item,
      ...(trigrams && { trigramCodes: trigrams.map((trigram) => hashFollowerTrigram(trigram, hashKey)) }),
    })),
    decks: context.decks.map(({ songId, slides }) => ({
      songId,
      slides: slides.map(({ text, ...slide }) => ({
        ...slide,
        wordCodes: tokenizeFollowerWord(text).map(codeWord),
      })),
    })),
    stopCodes: [...FOLLOWER_STOPWORDS].map(codeWord),
  };
}
