/*
 * Sorts slides by kind and translates kinds to and from the labels and layouts used elsewhere. Two
 * lookup tables carry the translations, and their fallbacks let unknown input through without an
 * error.
 */
import type { ContentType } from '../presets/content/contentRecord';
import { SLIDE_KINDS, type SlideKind, type SlideV3 } from './slide';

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

/** Whether there is nothing to show but, at best, what the missing words are called. */
export function lacksWords(slide: Pick<SlideV3, 'textOmitted' | 'content'>): boolean {
  // Content of spaces alone counts as empty, but without the omitted flag even an empty slide
  // gives false.
  return isTextOmitted(slide) && !slide.content?.trim();
}

/**
 * Passage, preset, blackout and a missing kind all end as 'slide'. Media becomes 'custom', for
 * which `contentToPayload` returns null.
 */
export function payloadTypeForKind({ kind }: { kind?: SlideKind }): ContentType {
  if (kind === 'media') return 'custom';
  if (kind === 'verse') return 'verse';
  return isSongKind(kind) ? 'song' : 'slide';
}

const ORIGINAL_TYPES = new Map<unknown, string>([
  ['verse', 'VERSE'],
  ['passage', 'TEXT'],
  ['songTitle', 'SONG_TITLE'],
  ['songLyrics', 'SONG_SLIDE'],
  ['media', 'Media'],
  ['preset', 'TEXT'],
  ['plain-text', 'TEXT'],
  ['slide', 'TEXT'],
  ['BLACKOUT', 'BLACKOUT'],
  ['CLEAR', 'CLEAR'],
]);

/** The older type label that rows and content documents still carry beside the kind. */
export function mapKindToOriginalType(kind: string): string {
  // The round trip loses detail: 'preset' becomes 'TEXT', which reads back as 'slide'.
  return ORIGINAL_TYPES.get(kind) ?? 'PRESET';
}

/** Every label that several kinds share is a text slide's. */
export function kindOfOriginalType(label: string | null): SlideKind {
  // A second match marks a shared label: 'SONG_TITLE' finds one kind and returns 'songTitle',
  // while 'TEXT' finds four and returns 'slide', as do null and unknown labels.
  const [kind, another] = SLIDE_KINDS.filter((candidate) => ORIGINAL_TYPES.get(candidate) === label);
  return kind && !another ? kind : 'slide';
}

const VARIANT_SLOT_TO_LAYOUT = new Map<unknown, string>([
  ['title', 'title'],
  ['body', 'body'],
  ['quote', 'quote'],
  ['verse', 'passage'],
  ['default', 'body'],
]);

export function layoutForVariantSlot(slot: string | null | undefined): string | undefined {
  // An unknown or missing slot gives undefined, not the 'body' of 'default'.
  return VARIANT_SLOT_TO_LAYOUT.get(slot);
}
