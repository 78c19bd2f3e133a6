import type { ContentType } from '../content/contentRecord';
import { mainLayoutOf } from '../layouts/layoutIds';
import type { PresetNode } from '../node';
import { roleInfoOf } from './roleRegistry';
import { INDEXED_LYRIC_ROLES, isTextRole, nodeRoleOf, type TextRole } from './textRole';

/** A scripture design and a sermon-passage design stand in for each other through these pairs. */
const ROLE_TWINS: readonly (readonly [TextRole, TextRole])[] = [
  ['verse', 'passage-text'],
  ['verse-address', 'passage-address'],
];

const LAYOUT_CONTENT_TYPE: Readonly<Record<string, ContentType>> = {
  verse: 'verse',
  lyrics: 'song',
  'song-title': 'song',
  title: 'slide',
  body: 'slide',
  quote: 'slide',
  passage: 'slide',
};

const LYRIC_ROLES: readonly TextRole[] = [
  'song-lyrics',
  'song-lyric-line',
  ...INDEXED_LYRIC_ROLES,
  'song-bar',
];

/** A layout shows its content only with a visible box of one of these roles. */
export const LAYOUT_REQUIRED_ROLES: Readonly<Record<string, readonly TextRole[]>> = {
  verse: ['verse', 'passage-text'],
  passage: ['passage-text', 'verse'],
  lyrics: LYRIC_ROLES,
  'song-title': ['song-title'],
  title: ['slide-title'],
  body: ['slide-body'],
  quote: ['slide-quote', 'slide-body'],
};

/** What the slides of a song bring. Any other slide can fill each box of its kind. */
const SONG_SLIDE_ROLES: Readonly<Record<string, readonly TextRole[]>> = {
  lyrics: [...LYRIC_ROLES, 'song-section', 'song-title', 'song-number'],
  'song-title': ['song-title', 'song-number', 'song-copyright'],
};

/** The kinds of content a role can show; none for a role that no content fills. */
export function roleContentTypes(role: string): ContentType[] {
  if (role === 'plain-text') return ['verse', 'song', 'slide', 'custom'];
  if (!isTextRole(role) || role === 'slide-notes' || role === 'slide-text') return [];

  const type = roleInfoOf(role).indicatesPresetType;
  return type ? [type] : [];
}

export function equivalentRoles(role: string): TextRole[] {
  return ROLE_TWINS.flatMap(([first, second]) => {
    if (role === first) return [second];
    return role === second ? [first] : [];
  });
}

/** Whether the slides that use the layout fill a box of this role. Free text always shows. */
export function roleFitsLayout(role: string | undefined, layoutId: string): boolean {
  const layout = mainLayoutOf(layoutId);
  const kind = LAYOUT_CONTENT_TYPE[layout];
  if (!role || !kind || role === 'plain-text' || roleContentTypes(role).length === 0) return true;

  const brought = SONG_SLIDE_ROLES[layout];
  return brought
    ? brought.some((songRole) => songRole === role)
    : [role, ...equivalentRoles(role)].some((candidate) => roleContentTypes(candidate).includes(kind));
}

export function layoutHasRequiredRole(layoutId: string, nodes: readonly PresetNode[]): boolean {
  const required = LAYOUT_REQUIRED_ROLES[mainLayoutOf(layoutId)];
  if (!required) return true;

  return nodes.some(
    (node) => node.type === 'text' && node.visible !== false && required.includes(nodeRoleOf(node)),
  );
}
