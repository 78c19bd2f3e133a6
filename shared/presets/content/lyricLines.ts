import { hasText } from '../../song/blankEdges';
import { asTyped } from '../../utils/asTyped';
import type { PresetDocument } from '../document';
import { PresetLayouts } from '../layouts/presetLayouts';
import type { PresetNode } from '../node';
import { effectiveRoleOf, INDEXED_LYRIC_ROLES } from '../roles/textRole';
import { type ContentField, fieldValue } from './contentRecord';

export interface LyricLayout {
  /** "multi" has one box for each line, "single" one box for all of them. */
  mode: 'single' | 'multi';
  lineCount: number;
}

function isIndexedLyricRole(role: string | undefined): boolean {
  return INDEXED_LYRIC_ROLES.some((indexed) => indexed === role);
}

function shownRoles(nodes: readonly PresetNode[]): Set<string | undefined> {
  return new Set(nodes.filter((node) => node.type === 'text' && node.visible !== false).map(effectiveRoleOf));
}

export function lyricLayoutOf(
  preset: Pick<PresetDocument, 'layouts' | 'nodes'> | null | undefined,
): LyricLayout {
  const nodes = PresetLayouts.getLayout(preset, 'lyrics')?.mainNodes ?? preset?.nodes ?? [];
  const lineCount = [...shownRoles(nodes)].filter(isIndexedLyricRole).length;

  return { mode: lineCount > 0 ? 'multi' : 'single', lineCount };
}

/** One line for each role. The last takes all that are left, so that no line is lost. */
function spreadLines(lyrics: string, roles: readonly ContentField['role'][]): ContentField[] {
  const lines = asTyped(lyrics).split('\n').filter(hasText);

  return roles.map((role, index) => ({
    role,
    text: index === roles.length - 1 ? lines.slice(index).join('\n') : (lines[index] ?? ''),
  }));
}

export function splitLyricsIntoLineFields(lyrics: string, lineCount: number): ContentField[] {
  return spreadLines(lyrics, INDEXED_LYRIC_ROLES.slice(0, lineCount));
}

/** Reshapes a song's lyric fields for the boxes that are to show them: one for all lines, or one for each. */
export function foldLyricFields(fields: ContentField[], nodes: readonly PresetNode[]): ContentField[] {
  const boxes = shownRoles(nodes);
  const lineBoxes = INDEXED_LYRIC_ROLES.filter((role) => boxes.has(role));
  const lines = INDEXED_LYRIC_ROLES.flatMap((role) => fieldValue(fields, role) ?? []).join('\n');
  const lyrics = fieldValue(fields, 'song-lyrics');
  const others = fields.filter(({ role }) => role !== 'song-lyrics' && !isIndexedLyricRole(role));

  if (lyrics && boxes.has('song-lyrics')) return fields;
  // The lines were spread for the preset of the day; a twin or a later preset has other boxes.
  if (lineBoxes.length > 0) return [...others, ...spreadLines(lines || lyrics || '', lineBoxes)];
  return lines && !lyrics ? [...others, { role: 'song-lyrics', text: lines }] : fields;
}

function withIndexedRole(node: PresetNode): PresetNode {
  const { lyricLineIndex, barIndex, ...rest } = node;
  const olderIndexes: Record<string, number | undefined> = {
    'song-lyric-line': lyricLineIndex,
    'song-bar': barIndex,
  };
  const role = INDEXED_LYRIC_ROLES[olderIndexes[node.role ?? ''] ?? -1];

  return role ? { ...rest, role } : node;
}

/** Moves numbered lyric boxes to the indexed roles; the same object when there are none. */
export function migrateLyricNodeRoles(preset: PresetDocument): PresetDocument {
  const migrated = ['lyrics', 'lyrics-livestream'].flatMap((layoutId) => {
    const entry = preset.layouts?.[layoutId];
    if (!entry) return [];

    const mainNodes = entry.mainNodes.map(withIndexedRole);
    const hasChanged = mainNodes.some((node, index) => node !== entry.mainNodes[index]);
    return hasChanged ? [[layoutId, { ...entry, mainNodes }] as const] : [];
  });

  if (migrated.length === 0) return preset;
  return { ...preset, layouts: { ...preset.layouts, ...Object.fromEntries(migrated) } };
}
