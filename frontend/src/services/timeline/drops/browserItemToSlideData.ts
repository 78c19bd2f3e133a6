/*
 * Translates a card of the library browser into the flat data that the drop code reads. The card's
 * kind selects the branch, and most branches add their own fields to a shared id, title and
 * thumbnail. The type and kind set here later decide how the data is inserted, which is left to
 * the caller.
 */
import { MEDIA_PASSTHROUGH_PRESET_ID, type SlideV3 } from '@shared/timeline/slide';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';

type CardFacts =
  | 'text'
  | 'version'
  | 'versionLabel'
  | 'copyright'
  | 'source'
  | 'fums_token'
  | 'fetched_at'
  | 'songData'
  | 'thumbRelPath'
  | 'originalMediaId'
  | 'relPath';

/** What a drop reads of a card of the library browser. */
export interface DroppableCard {
  id: string;
  kind: string;
  title?: string;
  thumbnail?: string;
  reference?: string;
  excerpt?: string;
  content?: string;
  meta?: Pick<DropSlideData, CardFacts> & { mediaType?: string; groupData?: DropSlideData };
  groupData?: { id?: string; title?: string; presetId?: string; children?: SlideV3[] };
}

interface CardDrop {
  item: DroppableCard;
  sourceType: string;
  presetId?: string | null;
  effectivePresetId?: string | null;
}

export function browserItemToSlideData({
  item,
  sourceType,
  presetId,
  effectivePresetId,
}: CardDrop): DropSlideData {
  const { meta = {}, groupData: deck = {} } = item;
  // Card "deck" from "sidebar" gets the id "sidebar-deck". The slide branch therefore passes on
  // the library's own id separately, as sourceDeckId.
  const common = {
    id: `${sourceType}-${item.id}`,
    title: item.title || 'Untitled',
    thumbnailUrl: item.thumbnail,
  };

  switch (item.kind) {
    // An empty text in `meta` falls back to the excerpt, and a null preset becomes undefined.
    case 'verse':
      return {
        ...common,
        type: 'VERSE',
        kind: 'verse',
        originalType: 'VERSE',
        ref: item.reference,
        text: meta.text || item.excerpt,
        version: meta.version,
        versionLabel: meta.versionLabel,
        copyright: meta.copyright,
        source: meta.source,
        fums_token: meta.fums_token,
        fetched_at: meta.fetched_at,
        presetId: presetId ?? undefined,
      };
    case 'song':
      return { ...common, type: 'Songs', songData: meta.songData, presetId: presetId ?? undefined };
    // Any media type other than "image", a missing one included, counts as video. The preset is
    // fixed, whatever the caller passed.
    case 'media':
      return {
        ...common,
        type: 'Media',
        kind: 'media',
        originalType: 'Media',
        thumbRelPath: meta.thumbRelPath,
        originalMediaId: meta.originalMediaId,
        relPath: meta.relPath,
        mediaType: meta.mediaType === 'image' ? 'photo' : 'video',
        presetId: MEDIA_PASSTHROUGH_PRESET_ID,
      };
    // Group data that the card already carries is returned as it is, with its own id and title;
    // the fallback has no children.
    case 'verse-group':
      return meta.groupData ?? { ...common, type: 'GROUP', kind: 'SCRIPTURE', children: [] };
    case 'slide':
      return {
        ...common,
        type: 'Slide',
        content: item.content ?? '',
        metadata: { sourceDeckId: SlideLibraryClient.sharedIdOf(item.id) },
        presetId: effectivePresetId ?? undefined,
      };
    // Empty strings in the deck count as missing, so id and title fall back to the card's. The
    // effective preset goes before the deck's own.
    case 'sermon':
      return {
        type: 'GROUP',
        kind: 'SERMON',
        id: deck.id || common.id,
        title: deck.title || common.title,
        presetId: effectivePresetId || deck.presetId,
        sermonChildren: deck.children ?? [],
        totalSlides: deck.children?.length ?? 0,
      };
    // slideFromDropData builds nothing from this type, so the card ends as unusable data.
    default:
      return { ...common, type: 'UNKNOWN' };
  }
}
