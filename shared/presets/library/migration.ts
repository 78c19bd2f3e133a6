/*
 * Recognises the format of a stored preset, rewrites the older formats in the current one, and
 * works out the type under which a preset is listed. The caller detects the version first and
 * hands it to the migration, which does not check it again. Both node conversions share one list
 * reader and one box converter, and both the category and the type are guessed from role names
 * when the document has no usable category.
 */
import { isRecord } from '../../utils/isRecord';
import { boxToFractions, PROJECTOR_CANVAS_SIZE } from '../canvas';
import {
  isAcceptedPresetSchemaId,
  isPresetCategory,
  PRESET_SCHEMA_ID,
  type PresetCategory,
} from '../document';
import { type Box, DEFAULT_FONT_FAMILY } from '../node';
import { type PresetType, presetTypeForKind } from './presetMetadata';

type Stored = Record<string, unknown>;

export type PresetVersion = '3.0' | '2.0' | '1.0' | 'unknown';

/** No fraction of the canvas is this large, and no box in pixels this small. */
const LARGEST_FRACTION = 4;
/**
 * Stands in for the sides that a version 1 style leaves out, such as a width of 400/1920.
 */
const V1_DEFAULT_BOX = boxToFractions({ x: 0, y: 0, width: 400, height: 100 }, PROJECTOR_CANVAS_SIZE);

/**
 * A missing list counts as empty, but any other value that is not an array throws. Entries that
 * are not records are dropped before callers number the rest, so indexes count only the kept ones.
 */
function recordsOf(list: unknown): Stored[] {
  if (list === undefined || list === null) return [];
  if (!Array.isArray(list)) throw new TypeError('Expected a list of nodes');
  return list.filter(isRecord);
}

/**
 * An empty role falls back to textType. The result is in lower case because the hint patterns are.
 */
function roleNameOf(node: Stored): string {
  return String(node.role || node.textType || '').toLowerCase();
}

export function detectPresetVersion(preset: Stored): PresetVersion {
  if (isAcceptedPresetSchemaId(preset.$schema)) return '3.0';
  if (preset.formatVersion === '2.0' || preset.formatVersion === 2) return '2.0';
  if (Array.isArray(preset.styles)) return '1.0';
  if (!Array.isArray(preset.nodes)) return 'unknown';

  // Looks for the keys, not their values, so an empty role still means 3.0. An empty list gives
  // 2.0.
  return recordsOf(preset.nodes).some((node) => 'role' in node || 'version' in node) ? '3.0' : '2.0';
}

/** The sides that an old node gives, as fractions: the old formats allowed pixels too. */
function fractionalBoxOf(node: Stored): Partial<Box> {
  const { width, height } = PROJECTOR_CANVAS_SIZE;
  const canvasSides = Object.entries({ x: width, y: height, width, height });
  // A side of zero is left out like a missing one, so whatever the caller spread before it stands:
  // the default in version 1, the node's own zero in version 2.
  const given = canvasSides.flatMap(([side, canvasSide]) => {
    const value = node[side];
    return typeof value === 'number' && value !== 0 ? [{ side, value, canvasSide }] : [];
  });
  // Decided once for the whole box: beside x: 192, a y of 1 is one pixel and not the full height.
  const isInPixels = given.some(({ value }) => Math.abs(value) > LARGEST_FRACTION);

  return Object.fromEntries(
    given.map(({ side, value, canvasSide }) => [side, isInPixels ? value / canvasSide : value]),
  );
}

function migrateV1Nodes(styles: unknown): Stored[] {
  return recordsOf(styles).map((style, index) => ({
    type: 'text',
    id: style.id || `text-${index}`,
    text: style.text || '',
    ...V1_DEFAULT_BOX,
    ...fractionalBoxOf(style),
    fontSize: style.fontSize || 24,
    fontFamily: style.fontFamily || DEFAULT_FONT_FAMILY,
    fill: style.color || '#FFFFFF',
    align: style.align || 'center',
    role: style.role || 'body',
    visible: true,
    zIndex: index,
  }));
}

/**
 * The order of the spreads matters: a node's own zIndex and visible beat the defaults, while the
 * converted sides must come after the node to replace its pixels.
 */
function migrateV2Nodes(nodes: unknown): Stored[] {
  return recordsOf(nodes).map((node, index) => ({
    zIndex: index,
    visible: true,
    ...node,
    ...fractionalBoxOf(node),
    ...(node.type === 'text' && { role: node.role || node.textType || 'body' }),
  }));
}

const CATEGORY_HINTS: [RegExp, PresetCategory][] = [
  [/verse|scripture/, 'scripture'],
  [/song|lyrics/, 'song'],
  [/confidence/, 'confidence'],
];

const TYPE_HINTS: [RegExp, PresetType][] = [
  [/verse|scripture/, 'verse'],
  [/song|lyrics/, 'song'],
  [/slide|title|body/, 'slide'],
  [/confidence/, 'confidence'],
];

function firstHint<Answer>(nodes: Stored[], hints: [RegExp, Answer][]): Answer | undefined {
  // The first node with a match decides, then the earlier pattern: "song-title" fits both song and
  // title, and gives song.
  return nodes.flatMap((node) => hints.filter(([pattern]) => pattern.test(roleNameOf(node))))[0]?.[1];
}

function inferCategory({ nodes, styles }: Stored): PresetCategory {
  return firstHint(recordsOf(nodes ?? styles), CATEGORY_HINTS) ?? 'slide';
}

/** The type under which the index lists a preset. The roles serve documents from before categories. */
export function inferPresetType({ category, nodes }: Stored): PresetType {
  if (isPresetCategory(category)) return category === 'confidence' ? category : presetTypeForKind(category);

  // Only text counts here, so an image with the role "verse" leaves the type unknown.
  const textNodes = recordsOf(nodes).filter((node) => node.type === 'text');
  return firstHint(textNodes, TYPE_HINTS) ?? 'unknown';
}

/** A document of one of the two older formats in today's. Members it does not know are left out. */
export function migrateToV3(old: Stored, version: PresetVersion): Stored {
  // Taken once, so that a document without a creation time gets two equal stamps.
  const now = new Date().toISOString();

  return {
    $schema: PRESET_SCHEMA_ID,
    id: old.id,
    name: old.name || 'Untitled Preset',
    description: old.description || '',
    version: '1.0.0',
    category: old.category || inferCategory(old),
    nodes: [...(version === '1.0' ? migrateV1Nodes(old.styles) : []), ...migrateV2Nodes(old.nodes)],
    layouts: old.layouts || {},
    canvasBackground: old.canvasBackground || '#000000',
    createdAt: old.createdAt || now,
    modifiedAt: now,
    ...(old.metadata ? { metadata: old.metadata } : {}),
  };
}
