import {
  type ContentField,
  type ContentRecord,
  mintContentId,
  sequenceAt,
} from '@shared/presets/content/contentRecord';
import type { StoredContentPayload } from '@shared/timeline/payload';
import type { SlideV3 } from '@shared/timeline/slide';
import { payloadTypeForKind } from '@shared/timeline/slideKinds';
import { isRecord } from '@shared/utils/isRecord';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('extractPayload');

type PayloadHolder = Partial<
  Pick<
    SlideV3,
    'id' | 'kind' | 'presetId' | 'layout' | 'payload' | 'parentId' | 'metadata' | 'title' | 'songNumber'
  >
>;

/** The song's own facts, for a lyric slide that knows them from its group. Its payload holds its words alone. */
export function songFactsOf({ kind, title, songNumber }: PayloadHolder): ContentField[] {
  if (kind !== 'songLyrics') return [];

  const facts = [
    { role: 'song-title', text: title ?? '' },
    { role: 'song-number', text: songNumber ?? '' },
  ] as const;
  return facts.filter(({ text }) => text !== '');
}

/** The content that is merged into a slide's preset. A slide without a usable payload gives no fields. */
export function payloadToContent(slide: PayloadHolder): ContentRecord {
  const { payload } = slide;
  const sequence = { ...sequenceAt(0, 1), groupId: slide.parentId, sectionName: slide.metadata?.sectionName };

  if (!isStoredPayload(payload)) {
    log.warn('Slide is missing stored payload; returning empty runtime payload', {
      slideId: slide.id ?? 'unknown-slide',
      kind: slide.kind ?? 'unknown',
      presetId: slide.presetId,
      layout: slide.layout,
    });
    return {
      id: mintContentId('missing'),
      type: payloadTypeForKind(slide),
      data: {},
      fields: [],
      sequence,
      timestamp: Date.now(),
      source: 'missing-stored-payload',
    };
  }

  return {
    id: mintContentId('stored'),
    type: payload.type,
    data: { meta: { layout: payload.layout } },
    fields: [...songFactsOf(slide), ...payload.fields],
    sequence,
    timestamp: Date.now(),
    source: 'stored-payload',
  };
}

/** Payloads come back from disk as unchecked JSON. */
function isStoredPayload(value: unknown): value is StoredContentPayload {
  return (
    isRecord(value) &&
    typeof value.type === 'string' &&
    typeof value.layout === 'string' &&
    Array.isArray(value.fields) &&
    value.fields.every(
      (field) => isRecord(field) && typeof field.role === 'string' && typeof field.text === 'string',
    )
  );
}
