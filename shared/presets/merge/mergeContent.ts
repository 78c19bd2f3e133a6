import { boxToFractions, type CanvasSize, PROJECTOR_CANVAS_SIZE } from '../canvas';
import {
  type ContentField,
  type ContentRecord,
  type ContentType,
  fieldValue,
} from '../content/contentRecord';
import { foldLyricFields } from '../content/lyricLines';
import type { PresetDocument } from '../document';
import type { PresetNode } from '../node';
import type { PackTokens } from '../packs/presetPack';
import { applyPackTokens } from '../packs/tokenStyling';
import { ROLE_BINDINGS } from '../roles/roleBindings';
import { equivalentRoles, roleContentTypes } from '../roles/roleCompatibility';
import { roleInfoOf } from '../roles/roleRegistry';
import { effectiveRoleOf, type TextRole } from '../roles/textRole';

/** A content record, or a slide's stored payload. */
export type MergeContent = Pick<ContentRecord, 'type' | 'fields'> & Partial<Pick<ContentRecord, 'data'>>;

export interface MergeOptions {
  canvasSize?: CanvasSize;
  /** Hide the boxes meant for another kind of content. On unless turned off. */
  skipNonMatchingRoles?: boolean;
  packTokens?: PackTokens | null;
  /** Show a prompt in each box without content, and stack the boxes. */
  showPlaceholders?: boolean;
  /** Keep the boxes without content, empty, so that they can be typed into. */
  keepEmptyFillable?: boolean;
}

export interface MergeResult {
  preset: PresetDocument;
  /** Ids of the nodes that received text. */
  mergedNodes: string[];
  /** What the content holds and the design cannot show. */
  unmatchedRoles: string[];
  warnings: string[];
}

const SLIDE_PRIORITY: TextRole[] = [
  'slide-body',
  'slide-quote',
  'passage-text',
  'slide-title',
  'passage-address',
];

/** Among roles that compete for one box, the earlier wins. */
const ROLE_PRIORITY: Record<ContentType | 'slide_preferQuote', TextRole[]> = {
  verse: ['verse', 'verse-address'],
  song: ['song-lyrics', 'song-lyric-line', 'song-bar'],
  slide: SLIDE_PRIORITY,
  slide_preferQuote: ['slide-quote', ...SLIDE_PRIORITY],
  custom: ['plain-text'],
};

/** A quote layout may hold a body box instead of a quote box, and the other way round. */
const STAND_INS: Partial<Record<TextRole, TextRole>> = {
  'slide-body': 'slide-quote',
  'slide-quote': 'slide-body',
};

interface RoleMatch {
  role: TextRole;
  value: string | undefined;
  isCompatible: boolean;
}

/** The role by which content fills a node; none for pictures, shapes and authored text. */
function fillableRoleOf(node: PresetNode, type: ContentType): TextRole | undefined {
  const role = node.type === 'text' ? effectiveRoleOf(node) : undefined;
  if (!role || !ROLE_BINDINGS[role]) return undefined;
  return role === 'plain-text' && type !== 'custom' ? undefined : role;
}

function matchRole(
  role: TextRole,
  type: ContentType,
  fields: ContentField[],
  boxes: Set<TextRole>,
): RoleMatch {
  const twinValue = equivalentRoles(role)
    .map((twin) => fieldValue(fields, twin))
    .find(Boolean);
  const standIn = STAND_INS[role];
  const standInValue = standIn && !boxes.has(standIn) ? fieldValue(fields, standIn) : undefined;

  return {
    role,
    value: fieldValue(fields, role) ?? twinValue ?? standInValue,
    isCompatible: roleContentTypes(role).includes(type) || twinValue !== undefined,
  };
}

/** One role for each payload path: one with something to show first, then by priority. */
function pathWinners(matches: RoleMatch[], priority: TextRole[]): Set<TextRole> {
  const rank = ({ role }: RoleMatch) => (priority.includes(role) ? priority.indexOf(role) : priority.length);
  const ranked = matches
    .filter((match) => match.isCompatible)
    .sort((a, b) => Number(!a.value) - Number(!b.value) || rank(a) - rank(b));
  const byPath = Map.groupBy(ranked, ({ role }) => ROLE_BINDINGS[role]?.payloadPath);

  return new Set([...byPath.values()].flatMap(([winner]) => winner?.role ?? []));
}

function withoutContent(node: PresetNode, role: TextRole, options: MergeOptions): PresetNode {
  if (options.showPlaceholders) {
    const text = role === 'plain-text' ? 'Click to add text' : roleInfoOf(role).label;
    return { ...node, text, visible: true, isPlaceholder: true };
  }
  return options.keepEmptyFillable
    ? { ...node, text: '', visible: true, isPlaceholder: true }
    : { ...node, visible: false };
}

function stackPlaceholders(nodes: PresetNode[]): PresetNode[] {
  const gap = 24;
  const isStacked = (node: PresetNode) => node.type === 'text' && node.visible !== false;
  const heightOf = (node: PresetNode) => (node.fontSize ?? 48) * 1.5;
  const stackHeight = nodes.filter(isStacked).reduce((sum, node) => sum + heightOf(node) + gap, -gap);

  let y = (PROJECTOR_CANVAS_SIZE.height - stackHeight) / 2;
  return nodes.map((node) => {
    if (!isStacked(node)) return node;

    const box = boxToFractions({ x: 192, y, width: 1536, height: heightOf(node) }, PROJECTOR_CANVAS_SIZE);
    y += heightOf(node) + gap;
    return { ...node, ...box };
  });
}

function reportUnmatched(
  preset: PresetDocument,
  content: MergeContent,
  satisfied: Set<TextRole>,
  filledCount: number,
) {
  const unmatchedRoles: string[] = [];
  const warnings: string[] = [];

  if (satisfied.size === 0 && content.fields.length > 0) {
    unmatchedRoles.push(content.type);
    warnings.push(`Preset "${preset.name}" has no nodes matching roles for "${content.type}"`);
  }
  if (
    content.type === 'song' &&
    fieldValue(content.fields, 'song-copyright') &&
    !satisfied.has('song-copyright')
  ) {
    unmatchedRoles.push('song-copyright');
    warnings.push(`Preset "${preset.name}" has no song-copyright node — Song Details will not display`);
  }
  if (content.type === 'verse' && filledCount === 0) warnings.push('No content merged for verse payload!');
  return { unmatchedRoles, warnings };
}

/**
 * Fills the text boxes among a preset's `nodes` with a slide's content, by role, and hides those with
 * nothing to show. The input is not changed; nodes that the merge leaves alone are shared with it.
 */
export function mergeContentIntoPreset(
  preset: PresetDocument,
  content: MergeContent,
  options: MergeOptions = {},
): MergeResult {
  const { type } = content;
  const { skipNonMatchingRoles = true, packTokens, canvasSize = PROJECTOR_CANVAS_SIZE } = options;
  const fields = type === 'song' ? foldLyricFields(content.fields, preset.nodes) : content.fields;
  const prefersQuote = type === 'slide' && content.data?.meta?.preferQuoteRole === true;

  // A box that the author hid stays hidden, and takes no content away from the others.
  const shown = preset.nodes.filter((node) => node.visible !== false);
  const boxes = new Set(shown.flatMap((node) => fillableRoleOf(node, type) ?? []));
  const matches = [...boxes].map((role) => matchRole(role, type, fields, boxes));
  const winners = pathWinners(matches, ROLE_PRIORITY[prefersQuote ? 'slide_preferQuote' : type]);

  const mergedNodes: string[] = [];
  let nodes = preset.nodes.map((node): PresetNode => {
    const role = fillableRoleOf(node, type);
    const match = matches.find((candidate) => candidate.role === role);
    if (!match || node.visible === false) return node;
    if (!match.isCompatible && !skipNonMatchingRoles) return node;
    if (!winners.has(match.role)) return { ...node, visible: false };
    if (match.value === undefined) return withoutContent(node, match.role, options);

    mergedNodes.push(node.id);
    return { ...node, text: match.value, visible: true, isPlaceholder: false };
  });

  if (options.showPlaceholders) nodes = stackPlaceholders(nodes);
  if (packTokens) nodes = applyPackTokens(preset, nodes, { packTokens, canvasHeight: canvasSize.height });

  return {
    preset: { ...preset, nodes },
    mergedNodes,
    ...reportUnmatched(preset, content, winners, mergedNodes.length),
  };
}
