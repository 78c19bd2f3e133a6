/*
 * Turns slides and groups in memory into the flat rows that the timeline table stores. A group
 * yields its own row followed by the rows of its children, which serializeGroupV3 looks up in the
 * slides map and hands to serializeSlideV3. Values that have no column of their own are first
 * gathered into a metadata object, and that object is sealed together with the slide's content
 * before either reaches the row. Both row kinds start from BLANK_COLUMNS, so a column that is not
 * set here keeps its blank value.
 */
import type { GroupV3 } from '@shared/timeline/group';
import type { Slides } from '@shared/timeline/queries';
import type { SlideMetadata, SlideV3 } from '@shared/timeline/slide';
import { mapKindToOriginalType } from '@shared/timeline/slideKinds';
import { getLicensedTextCipher } from '../../licensedText/cipher';
import { sealSlideText } from '../../licensedText/slideText';
import { BLANK_COLUMNS, type GroupRow, type SlideRow, TEXTS_IN_METADATA, type TimelineRow } from './row';

/**
 * Slide fields that are copied into the metadata JSON under their own names when they hold a
 * value.
 */
const FIELDS_IN_METADATA = [...TEXTS_IN_METADATA, 'payload', 'variantSlot', 'textOmitted'] as const;

const jsonOf = (value: object | null | undefined) => (value ? JSON.stringify(value) : null);

/**
 * A time of 0 counts as missing, just like undefined, and becomes the current time.
 */
const isoOf = (ms?: number) => new Date(ms || Date.now()).toISOString();

/** The one place where timeline text enters the database, and so the one place that seals it. */
export function serializeSlideV3(slide: SlideV3, parentId: string | null, position: number): SlideRow {
  // The metadata can carry slide text too, so it is sealed in the same call as the content, and
  // the row takes both from the result.
  const { content, metadata } = sealSlideText(
    slide,
    { content: slide.content || null, metadata: storedMetadataOf(slide) },
    getLicensedTextCipher(),
  );

  return {
    ...BLANK_COLUMNS,
    id: slide.id,
    type: 'SLIDE',
    kind: slide.kind,
    original_type: slide.originalType || mapKindToOriginalType(slide.kind),
    parent_id: parentId,
    position,
    preset_id: slide.presetId,
    title: slide.title || null,
    content,
    ref: slide.ref || null,
    version: slide.version || null,
    rel_path: slide.relPath?.replaceAll('\\', '/') || null,
    media_id: slide.mediaId || null,
    thumbnail_url: slide.thumbnailUrl || null,
    media_type: slide.mediaType || null,
    loop_video: slide.loopVideo ? 1 : 0,
    variant_slot: slide.variantSlot || null,
    resolved_preset_id: slide.resolvedPresetId || null,
    metadata: jsonOf(metadata),
    created_at: isoOf(slide.createdAt),
    updated_at: isoOf(slide.updatedAt),
  };
}

function storedMetadataOf(slide: SlideV3): SlideMetadata | null {
  // The slide's own fields decide these two marks; an old one in the bag must not outlive them.
  const { textOmitted: _omitted, playsOnce: _once, ...metadata } = slide.metadata ?? {};
  // The loop_video column writes 0 both for false and for an unset value. This mark keeps an
  // explicit false apart from a slide that never said.
  if (slide.loopVideo === false) Object.assign(metadata, { playsOnce: true });
  for (const field of FIELDS_IN_METADATA) {
    // Runs after the bag is spread, so the slide's own value wins over one stored there. An empty
    // value is skipped and leaves the bag's entry in place.
    if (slide[field]) Object.assign(metadata, { [field]: slide[field] });
  }
  return Object.keys(metadata).length > 0 ? metadata : null;
}

/** The group's row, then one row for each child. */
export function serializeGroupV3(group: GroupV3, position: number, slides: Slides): TimelineRow[] {
  // A totalSlides of 0 or none falls back to the number of children, so a group with three
  // childIds and no total stores 3. Both time stamps are the moment of this call.
  const groupRow: GroupRow = {
    ...BLANK_COLUMNS,
    id: group.id,
    type: 'GROUP',
    kind: group.kind,
    position,
    preset_id: group.presetId,
    title: group.customTitle || group.title || '',
    is_expanded: group.isExpanded ? 1 : 0,
    render_children: group.renderChildren ? 1 : 0,
    animation_phase: group.animationPhase || 'collapsed',
    total_slides: group.totalSlides || group.childIds.length,
    song_metadata: jsonOf(group.songMetadata),
    font_calculation: jsonOf(group.fontCalculation),
    loop_settings: jsonOf(group.loopSettings),
    metadata: group.sourceDeckId ? jsonOf({ sourceDeckId: group.sourceDeckId }) : null,
    created_at: isoOf(),
    updated_at: isoOf(),
  };

  // The index becomes the child's position, so positions start again at 0 inside each group.
  const childRows = group.childIds.map((childId, index) => {
    const child = slides.get(childId);
    // A missing child aborts the whole group, so no group row is returned with a gap among its
    // children.
    if (!child) throw new Error(`Child ${childId} not found in slides Map for group ${group.id}`);
    return serializeSlideV3(child, group.id, index);
  });
  return [groupRow, ...childRows];
}
