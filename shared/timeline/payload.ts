import type { TextRole } from '../presets/roles/textRole';

export interface PayloadField {
  role: TextRole;
  text: string;
}

/** A slide's text by role: what a preset is filled with. */
export interface StoredContentPayload {
  type: 'verse' | 'song' | 'slide';
  /** The layout the fields were built for. */
  layout: string;
  fields: PayloadField[];
  /** Usage token of the licensed online Bible service, when the text came from it. */
  fumsToken?: string;
}

const POINTER_ROLES: ReadonlySet<string> = new Set<TextRole>([
  'verse-address',
  'verse-version',
  'verse-copyright',
  'song-copyright',
  'song-number',
  'song-section',
]);

/** Pointer roles name a text without being it, so they stay readable when licensed text is withheld. */
export function isPointerRole(role: unknown): boolean {
  return typeof role === 'string' && POINTER_ROLES.has(role);
}
