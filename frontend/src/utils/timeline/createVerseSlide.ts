import { scriptureFetchedMetadata } from '@shared/bible/fetchDate';
import { createVerseContent } from '@shared/presets/content/contentFactories';
import { contentToPayload } from '@shared/timeline/contentToPayload';
import type { SlideV3 } from '@shared/timeline/slide';
import { withoutUndefined } from '@shared/utils/withoutUndefined';

type SlideFacts =
  | 'id'
  | 'version'
  | 'versionLabel'
  | 'copyright'
  | 'layout'
  | 'translationSource'
  | 'metadata'
  | 'title'
  | 'parentId'
  | 'slideIndex';

export interface VerseFacts extends Partial<Pick<SlideV3, SlideFacts>> {
  text: string;
  reference: string;
  presetId: string;
  fumsToken?: string;
  fetchedAt?: string;
  book?: string;
  chapter?: number;
  verseStart?: number;
  verseEnd?: number;
}

export function createVerseSlide(verse: VerseFacts): SlideV3 {
  // Uses `||` and not `??`, so that a version of only spaces, which trims to nothing, also becomes
  // KJV.
  const version = verse.version?.trim() || 'KJV';
  const copyright = verse.copyright?.trim() || undefined;
  const fetched = scriptureFetchedMetadata(verse.fetchedAt, version, verse.translationSource);

  // The fetch metadata is spread last and so wins over the caller's keys of the same name; with
  // neither, the field stays undefined.
  return withoutUndefined<SlideV3>({
    id: verse.id ?? crypto.randomUUID(),
    kind: 'verse',
    originalType: 'VERSE',
    ref: verse.reference,
    content: verse.text,
    version,
    versionLabel: verse.versionLabel?.trim() || version,
    presetId: verse.presetId,
    layout: verse.layout ?? 'verse',
    copyright: copyright ?? '',
    translationSource: verse.translationSource ?? 'local',
    payload: contentToPayload(createVerseContent({ ...verse, version, copyright }), 'verse') ?? undefined,
    metadata: (verse.metadata || fetched) && { ...verse.metadata, ...fetched },
    title: verse.title,
    parentId: verse.parentId,
    slideIndex: verse.slideIndex,
  });
}
