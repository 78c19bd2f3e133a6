/*
 * Turns timeline items into the words shown for them: titles, kind labels and short summaries.
 * Group kinds pass through a lower-case lookup into a few visual categories, while slides are
 * labelled from their own kind and media type. Both paths end in the same summary shape, so
 * describeItem can take either sort of item.
 */
import type { GroupV3 } from '@shared/timeline/group';
import { isGroup, type Slides, type TimelineItem } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { isScriptureKind, isSongKind } from '@shared/timeline/slideKinds';
import { countOf } from '@shared/utils/countOf';

type VisualCategory = 'verse' | 'song' | 'media' | 'slide' | 'generic';

const CATEGORY_OF_KIND = new Map<string, VisualCategory>([
  ['scripture', 'verse'],
  ['verse', 'verse'],
  ['verses', 'verse'],
  ['song', 'song'],
  ['songs', 'song'],
  ['media', 'media'],
  ['image', 'media'],
  ['video', 'media'],
  ['sermon', 'slide'],
  ['slide', 'slide'],
  ['slides', 'slide'],
]);

function visualCategoryOf(kind: string | undefined): VisualCategory {
  // Lower-casing lets group kinds such as 'SONG' match the keys. 'MIXED' has no key and becomes
  // 'generic', which is labelled 'Slides'.
  return CATEGORY_OF_KIND.get(kind?.toLowerCase() ?? '') ?? 'generic';
}

export interface ItemSummary {
  title: string;
  kind: 'song' | 'scripture' | 'media' | 'slide' | 'mixed';
  label: string;
  slideIds: string[];
  detail: string;
}

type KindLabel = Pick<ItemSummary, 'kind' | 'label'>;

/**
 * Slides borrow the verse and song entries through slideLabelOf, but not the 'slide' one, whose
 * label is 'Sermon'.
 */
const GROUP_LABELS: Record<VisualCategory, KindLabel> = {
  song: { kind: 'song', label: 'Song' },
  verse: { kind: 'scripture', label: 'Scripture' },
  media: { kind: 'media', label: 'Media' },
  slide: { kind: 'slide', label: 'Sermon' },
  generic: { kind: 'mixed', label: 'Slides' },
};

const MEDIA_LABELS = { video: 'Video', photo: 'Photo' };

/**
 * Cuts at 50 UTF-16 units without regard to word ends and adds no ellipsis.
 */
const opening = (text: string | undefined) => text?.slice(0, 50);

/** The best name an item has; empty when it has none. */
export function timelineItemDisplayTitle(item: TimelineItem): string {
  // The user's own title wins; an empty one falls through to the stored title, because || is used
  // and not ??.
  if (isGroup(item)) return item.customTitle || item.title || '';

  const { kind, title, content } = item;
  if (isScriptureKind(kind)) return item.ref || title || opening(content) || '';
  // For this kind the subtitle comes before the title, unlike in slideDisplayTitle.
  if (kind === 'slide') return item.subtitle || title || opening(content) || '';
  return title || opening(content) || '';
}

export function groupDisplayTitle(group: GroupV3): string {
  return timelineItemDisplayTitle(group) || 'Untitled';
}

/**
 * Puts the title before the reference and never uses the content, so a verse with both is named
 * differently here than by timelineItemDisplayTitle. A blank reference is trimmed to nothing and
 * gives 'Untitled slide'.
 */
function slideDisplayTitle(slide: SlideV3): string {
  return slide.title || (isScriptureKind(slide.kind) && slide.ref?.trim()) || 'Untitled slide';
}

export function itemKindLabel(item: TimelineItem): KindLabel {
  return isGroup(item) ? GROUP_LABELS[visualCategoryOf(item.kind)] : slideLabelOf(item);
}

export function describeGroupItem(group: GroupV3, slides: Slides): ItemSummary {
  const { kind, label } = itemKindLabel(group);
  // Child ids without a slide are dropped first, so the count in the detail matches the ids
  // returned.
  const slideIds = group.childIds.filter((id) => slides.has(id));
  return {
    title: groupDisplayTitle(group),
    kind,
    label,
    slideIds,
    detail: `${label} · ${countOf(slideIds.length, 'slide')}`,
  };
}

export function describeSlideItem(slide: SlideV3): ItemSummary {
  const { kind, label } = slideLabelOf(slide);
  return { title: slideDisplayTitle(slide), kind, label, slideIds: [slide.id], detail: label };
}

export function describeItem(item: TimelineItem, slides: Slides): ItemSummary {
  return isGroup(item) ? describeGroupItem(item, slides) : describeSlideItem(item);
}

function slideLabelOf({ kind, mediaType }: SlideV3): KindLabel {
  // A media slide with no media type, or one without an entry, is labelled plain 'Media'.
  if (kind === 'media') return { kind, label: (mediaType && MEDIA_LABELS[mediaType]) || 'Media' };
  if (isScriptureKind(kind)) return GROUP_LABELS.verse;
  return isSongKind(kind) ? GROUP_LABELS.song : { kind: 'slide', label: 'Slide' };
}

export function slideTextAndReference(slide: SlideV3): { text: string; verseRef: string | null } {
  const citesInSubtitle = slide.kind === 'passage' || slide.kind === 'slide';
  // The subtitle counts as a reference only for passages and plain slides. A passage with the
  // subtitle 'John 3:16' and 'Romans 8:1' in its metadata gives 'John 3:16'.
  return {
    text: slide.content || slide.title || '',
    verseRef: slide.ref || (citesInSubtitle && slide.subtitle) || slide.metadata?.reference || null,
  };
}
