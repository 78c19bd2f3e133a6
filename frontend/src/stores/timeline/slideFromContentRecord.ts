/*
 * Turns a content record into a timeline slide. The inferred layout comes first because the
 * payload and, for songs and slides, the kind depend on it; the texts are read by role from the
 * fields, and the placement depends on whether the record belongs to a sequence. The parts are
 * spread into one object at the end, later ones winning over earlier ones.
 */
import { type ContentRecord, fieldValue } from '@shared/presets/content/contentRecord';
import type { TextRole } from '@shared/presets/roles/textRole';
import { contentToPayload, inferPayloadLayout } from '@shared/timeline/contentToPayload';
import type { SlideV3 } from '@shared/timeline/slide';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { getEffectivePresetIdForSlide } from '@/stores/presets/effectivePreset';

/** The older type labels, of a slide standing alone and of one in a sequence. */
const LABELS = {
  verse: { alone: 'VERSE', inSequence: 'VERSE' },
  song: { alone: 'Songs', inSequence: 'SONG_SLIDE' },
  slide: { alone: 'PRESET', inSequence: 'TEXT' },
  custom: { alone: 'PRESET', inSequence: 'TEXT' },
} as const;

export function slideFromContentRecord(content: ContentRecord): SlideV3 {
  const layout = inferPayloadLayout(content);
  const texts = textsOf(content, layout);
  const { sequence, type } = content;

  // A verse with `groupId` 'G' and index 2 becomes a CHILD_SLIDE of 'G' with slideIndex 2 and
  // originalType VERSE; a song without a sequence gets 'Songs' for both types.
  const placement: Partial<SlideV3> = sequence
    ? {
        type: 'CHILD_SLIDE',
        originalType: LABELS[type].inSequence,
        parentGroupId: sequence.groupId ?? '',
        slideIndex: sequence.index,
        metadata: {
          ...content.data.meta,
          ...(type === 'verse' && { ref: texts.ref, version: texts.version }),
        },
      }
    : { type: LABELS[type].alone, originalType: LABELS[type].alone };

  // An empty `presetId` falls back as a missing one does, to the preset worked out from the texts
  // and kind alone.
  return withoutUndefined({
    id: content.id,
    presetId: content.presetId || getEffectivePresetIdForSlide(texts),
    layout,
    payload: contentToPayload(content, layout) ?? undefined,
    ...texts,
    ...placement,
  });
}

function textsOf(
  { type, fields, data }: ContentRecord,
  layout: string,
): Partial<SlideV3> & Pick<SlideV3, 'kind'> {
  // A missing field reads as an empty string, so the `||` fallbacks below cover missing and empty
  // fields alike.
  const text = (role: TextRole) => fieldValue(fields, role) ?? '';

  switch (type) {
    case 'verse':
      return {
        kind: 'verse',
        title: text('verse-address'),
        ref: text('verse-address'),
        content: text('verse'),
        version: text('verse-version') || 'KJV',
      };
    case 'song':
      return {
        kind: layout === 'song-title' ? 'songTitle' : 'songLyrics',
        title: text('song-title'),
        content: text('song-lyrics'),
        songNumber: text('song-number'),
      };
    case 'slide':
      return {
        kind: layout === 'passage' ? 'passage' : 'slide',
        title: text('slide-title') || text('passage-address'),
        content: text('slide-body') || text('passage-text'),
        subtitle: text('slide-subtitle'),
        quote: data.meta?.preferQuoteRole ? text('slide-quote') : undefined,
        ref: text('passage-address'),
      };
    case 'custom':
      return { kind: 'slide', title: '', content: text('plain-text') };
  }
}
