/*
 * Derives a page type from a preset category by lookup, or from the roles of the page's text
 * nodes. Detection tallies the texts by the type their role points to, then lets a fixed
 * precedence choose; the size of the tally affects only the confidence and the reason.
 */
import type { PresetCategory } from '@shared/presets/document';
import type { PresetNode } from '@shared/presets/node';
import { type RolePresetType, roleInfoOf } from '@shared/presets/roles/roleRegistry';
import { nodeRoleOf } from '@shared/presets/roles/textRole';

export type EditorPresetType = RolePresetType | 'unknown';

interface DetectionResult {
  type: EditorPresetType;
  confidence: 'high' | 'medium' | 'low';
  reasons: string[];
  roleCounts: Record<EditorPresetType, number>;
}

const TYPES_BY_CATEGORY: Partial<Record<PresetCategory, RolePresetType>> = {
  scripture: 'verse',
  song: 'song',
  slide: 'slide',
};

/** The first that has a text decides, however many the later ones have. */
const PRECEDENCE = ['verse', 'song', 'slide'] as const;

export function presetTypeForCategory(category: PresetCategory): EditorPresetType {
  return TYPES_BY_CATEGORY[category] ?? 'unknown';
}

/** What a page is for, going by the roles of its texts. */
export function detectPresetType(nodes: readonly PresetNode[]): DetectionResult {
  const texts = nodes.filter((node) => node.type === 'text');
  const roleCounts = { verse: 0, song: 0, slide: 0, unknown: 0 };
  // Texts whose role points to no type are counted as unknown, so the four counts add up to the
  // number of text nodes.
  for (const text of texts) roleCounts[roleInfoOf(nodeRoleOf(text)).indicatesPresetType ?? 'unknown']++;

  // One verse among five songs still gives verse, with medium confidence. The unknown count is no
  // candidate, so a page of such texts alone takes the branch below.
  const type = PRECEDENCE.find((candidate) => roleCounts[candidate] > 0);
  if (!type) {
    const reason =
      texts.length > 0 ? 'No semantic roles detected - defaulting to unknown' : 'No text nodes found';
    return { type: 'unknown', confidence: 'low', reasons: [reason], roleCounts };
  }

  return {
    type,
    confidence: roleCounts[type] >= 2 ? 'high' : 'medium',
    reasons: [`Found ${roleCounts[type]} ${type}-related text node(s)`],
    roleCounts,
  };
}
