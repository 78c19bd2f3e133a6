/*
 * Turns a live slide into the entry that the service record keeps: when it aired, its ids and
 * kind, and for scripture the reference and translation. The full entry is tried first. If the
 * verse fields make it invalid, the airing is kept without them and a throttled warning gives the
 * reason.
 */
import { isLicensedTranslation } from '@shared/bible/capabilities';
import type { LiveSlide } from '@shared/frames/liveSlide';
import {
  type AiredEntry,
  isValidAiredEntry,
  isValidVerseReference,
} from '@shared/serviceRecord/serviceRecord';
import { isScriptureKind } from '@shared/timeline/slideKinds';
import { createRendererLogger } from '@/utils/logger';

const WARNING_WINDOW_MS = 60_000;

const logger = createRendererLogger('ServiceRecord');

/** What the record says of a slide that aired. Null for one that it cannot name. */
export function buildAiredEntry(slide: LiveSlide, at: number): AiredEntry | null {
  if (!slide.id) return null;

  const entry = { at, slideId: slide.id, groupId: slide.parentId ?? null, kind: slide.kind };
  const verse = verseFieldsOf(slide);
  const whole = { ...entry, ...verse };
  if (isValidAiredEntry(whole)) return whole;
  // Without verse fields the bare entry is the one just refused, so there is nothing left to fall
  // back on.
  if (!verse || !isValidAiredEntry(entry)) return null;

  const reason = isValidVerseReference(verse.ref) ? 'translation' : 'reference';
  // The reason is part of the key, so that one cause does not silence the other.
  logger.throttle(
    `verse-fields-refused:${reason}`,
    WARNING_WINDOW_MS,
    'warn',
    'Verse fields refused by the record check, airing recorded without them',
    { reason },
  );
  return entry;
}

function verseFieldsOf({ kind, ref, version, translationSource }: LiveSlide) {
  const reference = ref?.trim();
  if (!isScriptureKind(kind) || !reference) return null;

  const code = version?.trim();
  return {
    ref: reference,
    ...(code && { version: code }),
    ...(translationSource && { translationSource }),
    licensed: isLicensedTranslation(version, translationSource),
  };
}
