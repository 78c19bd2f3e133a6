/*
 * Puts verse text back into a slide that arrived without it, using the local copy of the slide.
 * One guard decides whether that copy may serve; after it, the content is taken over whole, the
 * payload is filled field by field and the metadata is merged. Neither input is changed.
 */
import { readScriptureFetchedAt } from '@shared/bible/fetchDate';
import type { StoredContentPayload } from '@shared/timeline/payload';
import type { SlideMetadata, SlideV3 } from '@shared/timeline/slide';
import { isTextOmitted } from '@shared/timeline/slideKinds';
import { withoutUndefined } from '@shared/utils/withoutUndefined';

/** Licensed verse text never travels. When this computer has the same passage in its own copy, it is taken from there. */
export function refillOmittedSlideText(arrived: SlideV3, own: SlideV3 | undefined): SlideV3 {
  if (!isTextOmitted(arrived) || !own || isTextOmitted(own) || !isSamePassage(arrived, own)) return arrived;

  return withoutUndefined({
    ...arrived,
    textOmitted: undefined,
    content: own.content,
    payload: refillPayload(arrived.payload, own.payload),
    metadata: refillMetadata(arrived.metadata, own.metadata),
  });
}

function isSamePassage(a: SlideV3, b: SlideV3): boolean {
  // Two slides that both carry this mark match without a look at ref or version.
  if (a.metadata?.keepOnThisComputer && b.metadata?.keepOnThisComputer) return true;

  const refOf = ({ ref }: SlideV3) => ref?.trim() ?? '';
  const versionOf = ({ version }: SlideV3) => version?.trim() ?? '';
  // An empty ref matches nothing, or two slides without one would pass for the same passage. Two
  // missing versions do count as equal.
  return refOf(a) !== '' && refOf(a) === refOf(b) && versionOf(a) === versionOf(b);
}

function refillPayload(
  arrived: StoredContentPayload | undefined,
  own: StoredContentPayload | undefined,
): StoredContentPayload | undefined {
  if (!arrived?.fields) return arrived;

  const fields = arrived.fields.map((field, index) => {
    // Fields are paired by index, and the role must agree as well, so an address never lands in a
    // verse. Text that did arrive is kept.
    const ownField = own?.fields[index];
    const isMissing = !field.text && ownField?.role === field.role && ownField.text;
    return isMissing ? { role: field.role, text: ownField.text } : field;
  });
  return { ...arrived, fields };
}

function refillMetadata(
  arrived: SlideMetadata | undefined,
  own: SlideMetadata | undefined,
): SlideMetadata | undefined {
  // Lyric lines that arrived win over local ones, but the date is read from the local side alone,
  // where the words come from.
  const refilled = withoutUndefined({
    ...arrived,
    lyricLines: arrived?.lyricLines ?? own?.lyricLines,
    scriptureFetchedAt: readScriptureFetchedAt(own),
  });
  return Object.keys(refilled).length > 0 ? refilled : undefined;
}
