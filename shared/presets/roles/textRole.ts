export const INDEXED_LYRIC_ROLES = [
  'song-lyric-line-1',
  'song-lyric-line-2',
  'song-lyric-line-3',
  'song-lyric-line-4',
  'song-lyric-line-5',
  'song-lyric-line-6',
  'song-lyric-line-7',
  'song-lyric-line-8',
] as const;

export const TEXT_ROLE_IDS = [
  'plain-text',
  'verse',
  'verse-address',
  'verse-version',
  'verse-copyright',
  'song-lyrics',
  'song-title',
  'song-copyright',
  'song-number',
  'song-section',
  'song-lyric-line',
  ...INDEXED_LYRIC_ROLES,
  'song-bar',
  'slide-title',
  'slide-subtitle',
  'slide-body',
  'slide-quote',
  'passage-text',
  'passage-address',
  'slide-notes',
  'slide-text',
] as const;

/** What a text box is for, which decides the content poured into it. */
export type TextRole = (typeof TEXT_ROLE_IDS)[number];

const SCRIPTURE_ROLE_PREFIXES = ['verse', 'passage'] as const;
export const LYRIC_ROLE_PREFIXES = ['song-lyric', 'song-bar'] as const;

/** Boxes that carry a required notice; the editor does not delete them. */
export const COPYRIGHT_ROLES: ReadonlySet<string> = new Set<TextRole>(['verse-copyright', 'song-copyright']);

const KNOWN_ROLES: ReadonlySet<unknown> = new Set(TEXT_ROLE_IDS);

const OLDER_ROLE_NAMES = new Map<string, TextRole>([
  ['body', 'slide-body'],
  ['title', 'slide-title'],
  ['subtitle', 'slide-subtitle'],
  ['quote', 'slide-quote'],
  ['lyrics', 'song-lyrics'],
  ['reference', 'verse-address'],
  ['scripture', 'verse'],
  ['verse-text', 'verse'],
  ['verse-reference', 'verse-address'],
]);

export function isTextRole(value: unknown): value is TextRole {
  return KNOWN_ROLES.has(value);
}

/** A node's role, else its older `textType`, read as one of today's roles; none for free text. */
export function effectiveRoleOf(node: { role?: string; textType?: string }): TextRole | undefined {
  const name = node.role ?? node.textType;
  if (name === undefined) return undefined;
  return isTextRole(name) ? name : OLDER_ROLE_NAMES.get(name);
}

/** As `effectiveRoleOf`, with free text counting as "plain-text". */
export function nodeRoleOf(node: { role?: string; textType?: string }): TextRole {
  return effectiveRoleOf(node) ?? 'plain-text';
}

/** What to store on a text node for a chosen role. */
export function roleFieldsOf(role: TextRole): { role: TextRole; textType: string } {
  return { role, textType: role };
}

export function isSemanticRole(role: string | undefined): boolean {
  return Boolean(role) && role !== 'plain-text';
}

export function hasRolePrefix(role: string | undefined, prefixes: readonly string[]): boolean {
  return role !== undefined && prefixes.some((prefix) => role.startsWith(prefix));
}

export interface TextWrapStyle {
  whiteSpace: 'pre-wrap' | 'nowrap';
  wordBreak: 'break-word' | 'normal';
}

function isScriptureOrLyricRole(role: string | undefined): boolean {
  return hasRolePrefix(role, SCRIPTURE_ROLE_PREFIXES) || hasRolePrefix(role, LYRIC_ROLE_PREFIXES);
}

/** Scripture and lyrics always wrap; any other box may opt out. */
export function textWrapStyle(role: string | undefined, wordWrap?: boolean): TextWrapStyle {
  return wordWrap === false && !isScriptureOrLyricRole(role)
    ? { whiteSpace: 'nowrap', wordBreak: 'normal' }
    : { whiteSpace: 'pre-wrap', wordBreak: 'break-word' };
}

/** A box filled by role keeps its size and shrinks its text; only free text may grow its box. */
export function roleAllowsAutoHeight(node: { role?: string; textType?: string }): boolean {
  return !isSemanticRole(effectiveRoleOf(node));
}
