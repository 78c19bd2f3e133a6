import { z } from 'zod';
import { isRecord } from '../utils/isRecord';
import { migrateLyricNodeRoles } from './content/lyricLines';
import { categoryOf, PRESET_CATEGORIES, type PresetDocument } from './document';
import { livestreamLayoutOf, primaryLayoutFor } from './layouts/layoutIds';
import { seededLayoutsFor } from './layouts/layoutSeeds';
import { normalizePresetLayouts } from './layouts/normalizeLayouts';
import { PresetLayouts } from './layouts/presetLayouts';
import { inferPresetType } from './library/migration';
import { mintNodeId, nodeTypeOf, type PresetNode } from './node';
import { effectiveRoleOf } from './roles/textRole';
import { ensureLayoutZOrder, ensureNodeZOrder } from './stacking';

const optionalText = z.string().optional().catch(undefined);

/** What every reader relies on is checked and repaired; the styling is carried as it was written. */
const nodeSchema = z.looseObject({
  id: z.string().catch(() => mintNodeId()),
  type: z.enum(['text', 'shape', 'image', 'video']).catch('shape'),
  x: z.number().catch(0),
  y: z.number().catch(0),
  width: z.number().catch(1),
  height: z.number().catch(1),
  text: optionalText,
  fill: z.preprocess((fill) => (isRecord(fill) ? JSON.stringify(fill) : fill), optionalText).optional(),
});

function readNode(stored: unknown): PresetNode {
  const { isVisible, ...node }: PresetNode = nodeSchema.parse(stored);
  const role = effectiveRoleOf(node);
  return {
    ...node,
    type: nodeTypeOf(node),
    ...(role && { role }),
    ...(isVisible === false && { visible: false }),
  };
}

const nodesSchema = z
  .array(z.unknown())
  .catch([])
  .transform((nodes) => nodes.filter(isRecord).map(readNode));

const layoutSchema = z.looseObject({
  mainNodes: nodesSchema,
  extraPages: z
    .array(z.looseObject({ nodes: nodesSchema }))
    .optional()
    .catch(undefined),
  streamNodes: nodesSchema.optional(),
});

const layoutsSchema = z
  .record(z.string(), z.unknown())
  .catch({})
  .transform((layouts) => {
    const entries = Object.entries(layouts).filter(([, entry]) => isRecord(entry));
    return Object.fromEntries(entries.map(([id, entry]) => [id, layoutSchema.parse(entry)]));
  });

const documentSchema = z.looseObject({
  id: z.string().catch(''),
  name: z.string().catch('Untitled'),
  category: z.enum(PRESET_CATEGORIES).optional().catch(undefined),
  canvasBackground: optionalText,
  canvasSize: z.object({ width: z.int().positive(), height: z.int().positive() }).optional().catch(undefined),
  nodes: nodesSchema,
  layouts: layoutsSchema,
});

/** The index lists a document without a category by its roles, so it needs the layouts of that kind. */
function withInferredCategory(document: PresetDocument): PresetDocument {
  if (document.category) return document;

  const type = inferPresetType({ nodes: document.nodes });
  if (type === 'song') return { ...document, category: 'song' };
  return type === 'verse' ? { ...document, category: 'scripture' } : document;
}

/** A document from before layouts is drawn by making its nodes its primary layout. */
function adoptLooseNodes(document: PresetDocument): PresetDocument {
  if (document.nodes.length === 0 || PresetLayouts.getAvailableLayouts(document).length > 0) return document;

  const primary = primaryLayoutFor(categoryOf(document));
  const entry = { ...document.layouts?.[primary], mainNodes: document.nodes };
  const layouts = { ...document.layouts, [primary]: entry };

  // Such a document never had a stream design to turn off, so the stream gets the words too.
  const twinId = livestreamLayoutOf(primary);
  const seededTwin = seededLayoutsFor(categoryOf(document))[twinId];
  if (seededTwin && !document.layouts?.[primary]) layouts[twinId] ??= seededTwin;
  return { ...document, layouts };
}

/** Any stored document as one that can be drawn in every layout. Applying it again changes nothing. */
export function normalizeLoadedPreset(stored: object): PresetDocument {
  const parsed = withInferredCategory(documentSchema.parse(stored));
  const document = migrateLyricNodeRoles(normalizePresetLayouts(adoptLooseNodes(parsed)));

  return {
    ...document,
    nodes: ensureNodeZOrder(document.nodes),
    layouts: ensureLayoutZOrder(document.layouts ?? {}),
  };
}
