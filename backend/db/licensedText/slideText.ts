import { isScriptureTextRemoved, markTextRemoved, readScriptureFetchedAt } from '@shared/bible/fetchDate';
import { slideHoldsOnlineLicensedText } from '@shared/bible/licensedSlides';
import { dropText, type Rewrite, rewriteMetadataTexts } from '@shared/bible/textWalk';
import type { SlideMetadata, SlideV3 } from '@shared/timeline/slide';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import type { TextCipher } from './cipher';

/** Marks a database file whose undated licensed verses have been given a date. */
export const SCRIPTURE_DATE_BACKFILL_KEY = 'scripture_fetched_at_backfill';

/** The two places in a row where a slide's words rest. */
interface SlideTexts {
  content: string | null;
  metadata: SlideMetadata | null;
}

interface StoredTexts {
  content: string | null;
  metadata: string | null;
}

function rewriteSlideTexts(texts: SlideTexts, rewrite: Rewrite): SlideTexts & { lost: boolean } {
  const content = texts.content && rewrite(texts.content);
  const metadata = parseJsonRecord<SlideMetadata>(JSON.stringify(texts.metadata));
  const lostMetadata = rewriteMetadataTexts(metadata, rewrite);
  return { content, metadata, lost: lostMetadata || (content === null && texts.content !== null) };
}

export function sealSlideText(slide: SlideV3, texts: SlideTexts, cipher: TextCipher): SlideTexts {
  return slideHoldsOnlineLicensedText(slide) ? rewriteSlideTexts(texts, cipher.seal) : texts;
}

/** Opens whatever is sealed, whatever the slide says of itself. What cannot be opened is dropped. */
export function openSlideText(texts: SlideTexts, cipher: TextCipher): SlideTexts & { lost: boolean } {
  return rewriteSlideTexts(texts, cipher.open);
}

/** Blanks a row's words. It needs no key: sealed values are dropped like any other. */
export function removeRowText(stored: StoredTexts): StoredTexts & { removed: boolean } {
  const { metadata, lost } = rewriteSlideTexts(
    { content: stored.content, metadata: parseJsonRecord<SlideMetadata>(stored.metadata) },
    dropText,
  );
  if (!metadata || !lost) return { content: null, metadata: stored.metadata, removed: lost };

  return { content: null, metadata: JSON.stringify(markTextRemoved(metadata)), removed: true };
}

interface UndatedRow extends StoredTexts {
  type: string;
  kind: string | null;
  ref: string | null;
  version: string | null;
}

/** The row's metadata with a fetch date added, or null when the row needs none. */
export function stampTimelineRowMetadata(row: UndatedRow, nowIso: string): string | null {
  const metadata = parseJsonRecord<SlideMetadata>(row.metadata);
  if (row.type === 'GROUP' || !row.content || !metadata) return null;
  if (readScriptureFetchedAt(metadata) || isScriptureTextRemoved(metadata)) return null;

  const isLicensed = slideHoldsOnlineLicensedText({
    kind: row.kind ?? '',
    ref: row.ref ?? undefined,
    version: row.version ?? undefined,
    translationSource: metadata.translationSource,
    metadata,
  });
  return isLicensed ? JSON.stringify({ ...metadata, scriptureFetchedAt: nowIso }) : null;
}
