import { plainTextOf } from '@shared/presets/emphasis';
import type { TextRole } from '@shared/presets/roles/textRole';

const BOX_ROLES = [
  'slide-title',
  'slide-subtitle',
  'slide-body',
  'slide-quote',
  'passage-text',
  'passage-address',
] as const satisfies TextRole[];

/** The boxes of a deck slide. */
export type BoxRole = (typeof BOX_ROLES)[number];

const ALIASES: Partial<Record<TextRole, BoxRole>> = {
  verse: 'passage-text',
  'verse-address': 'passage-address',
  'slide-text': 'slide-body',
};

/** Nothing for a role that no deck slide fills, such as a design's own fixed text. */
export function boxRoleOf(role: TextRole): BoxRole | undefined {
  return BOX_ROLES.find((known) => known === role) ?? ALIASES[role];
}

/** A text as it is compared: without emphasis marks, and whatever its spacing. */
export function comparable(text: string | undefined): string {
  return plainTextOf(text).replace(/\s+/g, ' ').trim();
}
