/*
 * Describes one row of `timeline_items` for the code that writes it and the code that reads it
 * back. The blank values do double duty: they are the defaults of a row, and their keys supply
 * most of the column list for the INSERT.
 */
import type { AnimationPhase, GroupKind } from '@shared/timeline/group';
import type { SlideKind, SlideMediaType, SlideV3, VariantSlot } from '@shared/timeline/slide';

type Text = string | null;

/** The columns of `timeline_items` that the program fills. The retired ones stay NULL. */
interface Columns {
  id: string;
  /**
   * Order among the entries with the same parent; for a child it is also its `slideIndex`.
   */
  position: number;
  parent_id: Text;
  original_type: Text;
  preset_id: Text;
  title: Text;
  content: Text;
  ref: Text;
  version: Text;
  /**
   * SQLite has no boolean type, so flags are stored as 0 or 1.
   */
  is_expanded: number;
  render_children: number;
  animation_phase: AnimationPhase | null;
  total_slides: number | null;
  rel_path: Text;
  media_id: Text;
  thumbnail_url: Text;
  media_type: SlideMediaType | null;
  loop_video: number;
  song_metadata: Text;
  font_calculation: Text;
  loop_settings: Text;
  variant_slot: VariantSlot | null;
  resolved_preset_id: Text;
  aspect_behavior: NonNullable<SlideV3['fit']> | null;
  metadata: Text;
  created_at: Text;
  updated_at: Text;
}

export interface SlideRow extends Columns {
  type: 'SLIDE';
  kind: SlideKind;
}

export interface GroupRow extends Columns {
  type: 'GROUP';
  kind: GroupKind;
}

export type TimelineRow = SlideRow | GroupRow;

/**
 * The type demands a value for each column, so one added to `Columns` must be added here and then
 * joins the INSERT by itself. Explicit NULLs also override the SQL defaults, such as the one of
 * `created_at`.
 */
export const BLANK_COLUMNS: Omit<Columns, 'id' | 'position'> = {
  parent_id: null,
  original_type: null,
  preset_id: null,
  title: null,
  content: null,
  ref: null,
  version: null,
  is_expanded: 0,
  render_children: 1,
  animation_phase: 'collapsed',
  total_slides: null,
  rel_path: null,
  media_id: null,
  thumbnail_url: null,
  media_type: null,
  loop_video: 0,
  song_metadata: null,
  font_calculation: null,
  loop_settings: null,
  variant_slot: null,
  resolved_preset_id: null,
  aspect_behavior: null,
  metadata: null,
  created_at: null,
  updated_at: null,
};

/**
 * Each name must exist in the table, or preparing the INSERT fails. The four listed by hand have
 * no blank value.
 */
export const COLUMN_NAMES = ['id', 'type', 'kind', 'position', ...Object.keys(BLANK_COLUMNS)];

/** Text fields of a slide that have no column, and rest in its metadata under their own names. */
export const TEXTS_IN_METADATA = [
  'layout',
  'subtitle',
  'resolvedTitle',
  'versionLabel',
  'translationSource',
  'copyright',
  'ccli',
  'songNumber',
] as const;
