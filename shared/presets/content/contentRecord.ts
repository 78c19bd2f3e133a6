import { randomTag } from '../../utils/randomTag';
import type { TextRole } from '../roles/textRole';

export type ContentType = 'verse' | 'song' | 'slide' | 'custom';

export interface ContentField {
  role: TextRole;
  text: string;
}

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
  /** Show the quote, not the body, where a design has a box for both. */
  preferQuoteRole?: boolean;
  [fact: string]: unknown;
}

/** One slide's texts by role, before they meet a preset. */
export interface ContentRecord {
  id: string;
  type: ContentType;
  data: { meta?: ContentMeta; copyright?: string; fumsToken?: string };
  fields: ContentField[];
  sequence?: ContentSequence;
  timestamp: number;
  source: string;
  presetId?: string;
}

export function mintContentId(kind: string): string {
  return `${kind}-${Date.now()}-${randomTag(7)}`;
}

export function sequenceAt(index: number, total: number): ContentSequence {
  return { index, total, isFirst: index === 0, isLast: index === total - 1 };
}

/** The text of the first field with the role; an empty text counts as none. */
export function fieldValue(fields: readonly ContentField[], role: string): string | undefined {
  return fields.find((field) => field.role === role)?.text || undefined;
}
