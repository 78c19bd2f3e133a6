import type { TextRole } from '../presets/roles/textRole';
import type { PayloadField } from './payload';

export type ContentType = 'verse' | 'song' | 'slide' | 'custom';

/** A slide's place in its group. */
export interface ContentSequence {
  index: number;
  total: number;
  isFirst: boolean;
  isLast: boolean;
  groupId?: string;
  sectionName?: string;
}

export interface ContentMeta {
  lyricLines?: string[];
  isMultiBar?: boolean;
  preferQuoteRole?: boolean;
  layout?: string;
  [key: string]: unknown;
}

/** One slide's content before it meets a preset. */
export interface ContentRecord {
  id: string;
  type: ContentType;
  data: { meta?: ContentMeta; copyright?: string; fumsToken?: string };
  fields: PayloadField[];
  sequence?: ContentSequence;
  timestamp: number;
  /** Which builder made it. */
  source: string;
  presetId?: string;
}

let contentCount = 0;

/** Unique for the life of the page. */
export function createContentId(prefix: string): string {
  contentCount += 1;
  return `${prefix}-${contentCount}`;
}

export function singleSequence(): ContentSequence {
  return { index: 0, total: 1, isFirst: true, isLast: true };
}

export function hasFieldRole({ fields }: { fields: readonly PayloadField[] }, role: TextRole): boolean {
  return fields.some((field) => field.role === role);
}

/** The text of the first field with the role; empty when there is none. */
export function roleText({ fields }: { fields: readonly PayloadField[] }, role: TextRole): string {
  return fields.find((field) => field.role === role)?.text ?? '';
}
