/*
 * Turns a content record into the smaller payload that a slide keeps. When the caller gives no
 * layout, one is inferred from the content type and, for songs and slides, from the roles among
 * the fields.
 */
import type { ContentRecord } from '../presets/content/contentRecord';
import type { TextRole } from '../presets/roles/textRole';
import type { StoredContentPayload } from './payload';

type Content = Pick<ContentRecord, 'type' | 'fields'>;

function hasFieldRole({ fields }: Content, role: TextRole): boolean {
  return fields.some((field) => field.role === role);
}

export function inferPayloadLayout(content: Content): string {
  if (content.type === 'verse') return 'verse';
  if (content.type === 'slide') return inferSlideLayout(content);
  if (content.type !== 'song') return 'body';

  // One lyric field is enough: a title with 'song-lyric-line-2' gives 'lyrics', a title alone
  // 'song-title'.
  const hasLyrics = content.fields.some(
    ({ role }) => role === 'song-lyrics' || role.startsWith('song-lyric-line-'),
  );
  return hasLyrics ? 'lyrics' : 'song-title';
}

function inferSlideLayout(content: Content): string {
  // The order of these checks decides mixed slides: title with body gives 'body', and quote with
  // title gives 'quote'.
  if (hasFieldRole(content, 'passage-text') || hasFieldRole(content, 'passage-address')) return 'passage';
  if (hasFieldRole(content, 'slide-body')) return 'body';
  if (hasFieldRole(content, 'slide-quote')) return 'quote';
  return hasFieldRole(content, 'slide-title') || hasFieldRole(content, 'slide-subtitle') ? 'title' : 'body';
}

/** Reduces a content record to what a slide stores. Custom content has no stored form. */
export function contentToPayload(content: ContentRecord, layout?: string): StoredContentPayload | null {
  if (content.type === 'custom') return null;

  const { fumsToken } = content.data;
  // Fields are copied down to role and text, and `fumsToken` becomes a key only when it is not
  // empty.
  return {
    type: content.type,
    layout: layout ?? inferPayloadLayout(content),
    fields: content.fields.map(({ role, text }) => ({ role, text })),
    ...(fumsToken && { fumsToken }),
  };
}
