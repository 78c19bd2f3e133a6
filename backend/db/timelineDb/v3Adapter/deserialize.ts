/*
 * Turns stored rows into the slide and group objects that the program works with. Sealed text is
 * opened first, then columns are mapped to fields, and fields kept in the metadata JSON are laid
 * over them. Damaged or missing values mostly become absent fields or defaults, so that one bad
 * row does not stop the whole timeline from loading. Loading and the removal of licensed text both
 * read slides through this code.
 */
import type { GroupV3 } from '@shared/timeline/group';
import type { SlideKind, SlideMetadata, SlideV3 } from '@shared/timeline/slide';
import { kindOfOriginalType, layoutForVariantSlot, mapKindToOriginalType } from '@shared/timeline/slideKinds';
import { isRecord } from '@shared/utils/isRecord';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { getLicensedTextCipher, holdsSealedText } from '../../licensedText/cipher';
import { openSlideText } from '../../licensedText/slideText';
import { type GroupRow, type SlideRow, TEXTS_IN_METADATA } from './row';
import { warnAboutRow } from './warnAboutRow';

/**
 * Date.parse gives NaN for NULL or unreadable text, and `||` turns that into undefined.
 */
const timeOf = (iso: string | null) => Date.parse(iso ?? '') || undefined;

export function deserializeToSlideV3(row: SlideRow): SlideV3 {
  const { content, metadata, lost } = openTexts(row);
  // Two ways lead to omitted text: it could not be recovered just now, or the metadata already
  // says that it was left out.
  const textOmitted = lost || metadata?.textOmitted === true;

  // The order of the spreads matters: metadata comes after the columns, so a `layout` stored there
  // replaces the one derived from the variant slot. `||` treats an empty string like NULL, and the
  // field is then absent.
  return withoutUndefined({
    id: row.id,
    kind: kindOf(row),
    originalType: row.original_type || mapKindToOriginalType(row.kind || 'preset'),
    presetId: row.preset_id ?? '',
    resolvedPresetId: row.resolved_preset_id || undefined,
    title: row.title || undefined,
    ...wordsOf(row, content, textOmitted),
    textOmitted: textOmitted || undefined,
    ref: row.ref || undefined,
    version: row.version || undefined,
    variantSlot: row.variant_slot || undefined,
    layout: layoutForVariantSlot(row.variant_slot),
    relPath: row.rel_path || undefined,
    mediaId: row.media_id || undefined,
    thumbnailUrl: row.thumbnail_url || undefined,
    mediaType: row.media_type || undefined,
    loopVideo: row.loop_video ? true : undefined,
    fit: row.aspect_behavior || undefined,
    ...(row.parent_id && { parentId: row.parent_id, slideIndex: row.position }),
    ...(metadata && fieldsFromMetadata(metadata)),
    createdAt: timeOf(row.created_at),
    updatedAt: timeOf(row.updated_at),
  });
}

/** An old row may have no kind, and one such slide would make every later save fail. */
function kindOf({ kind, original_type }: SlideRow): SlideKind {
  // This pair is read as a passage even though a kind is stored, so it has to be tested before the
  // stored kind is accepted.
  if (kind === 'verse' && original_type === 'TEXT') return 'passage';
  return kind || kindOfOriginalType(original_type);
}

function openTexts(row: SlideRow) {
  const texts = { content: row.content, metadata: parseJsonRecord<SlideMetadata>(row.metadata) };
  // One sealed column is enough to send both through opening. The cipher is fetched only then, so
  // a row without sealed text does not need it.
  const isSealed = holdsSealedText(row.content) || holdsSealedText(row.metadata);
  return isSealed ? openSlideText(texts, getLicensedTextCipher()) : { ...texts, lost: false };
}

function wordsOf(row: SlideRow, content: string | null, textOmitted: boolean): Partial<SlideV3> {
  if (content) return { content };
  // Missing words are expected in other kinds and in slides whose text was omitted. Only a verse
  // without that explanation is reported, and it gets an empty string so that `content` is
  // present.
  if (row.kind !== 'verse' || textOmitted) return {};

  warnAboutRow('verse-no-content', 'Verse slide has no content in database', { slideId: row.id });
  return { content: '' };
}

function fieldsFromMetadata(metadata: SlideMetadata): Partial<SlideV3> {
  const fields: Partial<SlideV3> = { metadata };
  for (const name of TEXTS_IN_METADATA) {
    // The JSON can hold any type under these names, so values that are not strings are not copied
    // to the slide. They remain in `metadata`, which is passed on whole.
    if (typeof metadata[name] === 'string') Object.assign(fields, { [name]: metadata[name] });
  }
  // The column alone cannot tell "do not loop" from "not set": `loop_video` 0 gives undefined, and
  // only with `playsOnce` does it become an explicit false.
  if (metadata.playsOnce) fields.loopVideo = false;
  if (isRecord(metadata.payload)) fields.payload = metadata.payload;
  // A test by type keeps a rotation of 0, which a truthiness test would drop.
  if (typeof metadata.rotation === 'number') fields.rotation = metadata.rotation;
  return fields;
}

/** `childRows` come in the order of their positions. */
export function deserializeToGroupV3(row: GroupRow, childRows: readonly SlideRow[]): GroupV3 {
  const sourceDeckId = parseJsonRecord(row.metadata)?.sourceDeckId;

  // `childIds` follows the order of `childRows`. A stored total wins over the number of children:
  // 10 with three child rows stays 10, while NULL or 0 becomes 3.
  return withoutUndefined<GroupV3>({
    id: row.id,
    type: 'GROUP',
    kind: row.kind || 'MIXED',
    title: row.title ?? '',
    presetId: row.preset_id ?? '',
    childIds: childRows.map((child) => child.id),
    isExpanded: Boolean(row.is_expanded),
    renderChildren: Boolean(row.render_children),
    animationPhase: row.animation_phase || 'collapsed',
    totalSlides: row.total_slides || childRows.length,
    sourceDeckId: (typeof sourceDeckId === 'string' && sourceDeckId) || undefined,
    songMetadata: parseColumn(row, 'song_metadata'),
    fontCalculation: parseColumn(row, 'font_calculation'),
    loopSettings: parseColumn(row, 'loop_settings'),
  });
}

function parseColumn<Shape extends object>(
  row: GroupRow,
  column: 'song_metadata' | 'font_calculation' | 'loop_settings',
): Shape | undefined {
  const value = parseJsonRecord<Shape>(row[column]);
  // An empty column is normal and stays silent. Text that does not parse is reported, and the
  // group loads without that field.
  if (row[column] && !value)
    warnAboutRow(`parse:${column}`, 'Failed to parse JSON column', { column, groupId: row.id });
  return value ?? undefined;
}
