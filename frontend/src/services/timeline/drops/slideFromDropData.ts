/*
 * Makes one new slide from drop data and leaves inserting it to the caller. slideFromDropData
 * picks a builder by the kind, then adds thumbnail and metadata. The verse and media builders log
 * and return null when something they require is blank, whereas a text slide is made even from
 * empty content. buildScriptureGroup calls the verse builder directly and so goes without the
 * added thumbnail.
 */
import { MEDIA_PASSTHROUGH_PRESET_ID, type SlideV3 } from '@shared/timeline/slide';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { presetIdToStore } from '@/stores/presets/effectivePreset';
import { createRendererLogger } from '@/utils/logger';
import { createVerseSlide } from '@/utils/timeline/createVerseSlide';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';
import { payloadFromContentDocument } from '../content/documentPayload';

const log = createRendererLogger('DropStrategies');

/**
 * The empty string lets data without any kind or type pass as text.
 */
const TEXT_KINDS = ['plain-text', 'text', 'slide', 'preset', ''];

/** A new slide, or null when the data is unusable. Songs and groups never become a single slide. */
export function slideFromDropData(data: DropSlideData): SlideV3 | null {
  // The first non-empty field wins, in lower case: type "Slide" without a kind gives "slide".
  const kind = (data.kind || data.type || data.originalType || '').toLowerCase();
  const build =
    kind === 'verse'
      ? verseSlideFromDropData
      : kind === 'media'
        ? mediaSlide
        : TEXT_KINDS.includes(kind) && textSlide;
  if (!build) {
    log.error('Unsupported sidebar slide type', data.type || data.kind || 'unknown');
    return null;
  }

  const slide = build(data);
  // The slide is spread last, so what its builder has set wins over the data's thumbnail and
  // metadata.
  return slide && withoutUndefined({ thumbnailUrl: data.thumbnailUrl, metadata: data.metadata, ...slide });
}

/**
 * The title stands in for a missing reference. Blanks are trimmed first, so a text of spaces is
 * refused.
 */
export function verseSlideFromDropData(data: DropSlideData): SlideV3 | null {
  const reference = (data.ref || data.title)?.trim();
  const text = (data.text || data.content)?.trim();
  if (!reference || !text) {
    log.error('Verse drop failed validation: missing reference or text');
    return null;
  }

  return createVerseSlide({
    text,
    reference,
    title: data.title,
    version: data.version,
    versionLabel: data.versionLabel,
    presetId: presetIdToStore('scripture'),
    layout: data.layout,
    copyright: data.copyright,
    fumsToken: data.fums_token,
    translationSource: data.source === 'online' ? 'online' : 'local',
    fetchedAt: data.fetched_at,
    metadata: data.metadata,
  });
}

function mediaSlide(data: DropSlideData): SlideV3 | null {
  const relPath = data.relPath?.trim();
  if (!relPath) {
    log.error('Media drop failed validation: missing relative path');
    return null;
  }

  // Without a media type the slide counts as a photo, and an empty media id becomes undefined.
  return {
    id: crypto.randomUUID(),
    kind: 'media',
    originalType: 'Media',
    presetId: MEDIA_PASSTHROUGH_PRESET_ID,
    relPath,
    mediaId: data.originalMediaId || undefined,
    title: data.title ?? '',
    mediaType: data.mediaType ?? 'photo',
    fit: data.fit,
    loopVideo: data.loopVideo,
  };
}

function textSlide(data: DropSlideData): SlideV3 {
  const text = (data.content || data.text || '').trim();
  const slide: SlideV3 = {
    id: crypto.randomUUID(),
    kind: 'plain-text',
    originalType: data.originalType ?? 'TEXT',
    title: data.title ?? '',
    content: text,
    presetId: presetIdToStore('slide', data.presetId),
    layout: data.layout ?? 'body',
  };
  // The payload is derived from the finished slide, which is why it is added in a second step.
  return { ...slide, payload: payloadFromContentDocument(slide) };
}
