/*
 * Brings a stored document up to the current set of layouts without changing the document passed
 * in. Older scripture names are replaced first, so that a renamed layout counts as present when
 * the gaps are filled. The separate stream fields go last, because missing twins are filled from
 * them.
 */
import { canvasSizeOf } from '../canvas';
import { categoryOf, type PresetDocument, type PresetLayout, type PresetLayoutSet } from '../document';
import { isFullCoverNode } from '../fullCover';
import { mintNodeId, type PresetNode } from '../node';
import { layerBaseZIndex, sortNodesByZIndex } from '../stacking';
import {
  isLivestreamLayout,
  LAYOUTS_BY_CATEGORY,
  type LayoutId,
  livestreamLayoutOf,
  primaryLayoutFor,
} from './layoutIds';
import { seedLayoutNodes } from './layoutSeeds';

const SCRIPTURE_LAYOUT_BY_CATEGORY: Record<string, string> = { scripture: 'verse', slide: 'passage' };

function renameScriptureLayouts({ layouts = {}, category }: PresetDocument): PresetLayoutSet {
  const name = category && SCRIPTURE_LAYOUT_BY_CATEGORY[category];
  if (!name) return { ...layouts };

  const { scripture: main, 'scripture-livestream': twin, ...others } = layouts;
  // In a slide preset 'scripture' becomes 'passage' and its twin 'passage-livestream'. Spread
  // last, they win over layouts already stored under those names.
  return { ...others, ...(main && { [name]: main }), ...(twin && { [livestreamLayoutOf(name)]: twin }) };
}

/** A new layout takes over the primary one's background, so that the preset keeps one look. */
function copyBackground(nodes: PresetNode[], document: PresetDocument): PresetNode[] {
  // Sorting comes before numbering, so several covers keep their order within the background
  // layer.
  return sortNodesByZIndex(nodes)
    .filter((node) => isFullCoverNode(node, canvasSizeOf(document)))
    .map((node, index) => ({ ...node, id: mintNodeId(), zIndex: layerBaseZIndex('background') + index }));
}

/**
 * Only an explicit false switches the older stream nodes off; a missing flag counts as on.
 */
function olderStreamNodes({ streamEnabled, streamNodes = [] }: PresetLayout): PresetNode[] {
  return streamEnabled === false ? [] : streamNodes.map((node) => ({ ...node }));
}

function withoutStreamFields({
  streamNodes,
  streamEnabled,
  streamBackground,
  ...entry
}: PresetLayout): PresetLayout {
  return entry;
}

/** A copy in which every layout of the category exists, under its current name and with its twin. */
export function normalizePresetLayouts(document: PresetDocument): PresetDocument {
  const category = categoryOf(document);
  const layoutIds: readonly LayoutId[] = LAYOUTS_BY_CATEGORY[category];
  const layouts = renameScriptureLayouts(document);
  // Read before the loop fills any gap, so a document without its primary layout lends no
  // background to the new ones.
  const primaryNodes = layouts[primaryLayoutFor(category)]?.mainNodes ?? [];

  for (const id of layoutIds.filter((layoutId) => !isLivestreamLayout(layoutId))) {
    // Must be read before the gap is filled below: a stored layout hands its older stream nodes to
    // a missing twin, even if there are none, while a new layout gets a seeded twin.
    const stored = layouts[id];
    const twin = layoutIds.find((layoutId) => layoutId === livestreamLayoutOf(id));

    layouts[id] ??= { mainNodes: [...copyBackground(primaryNodes, document), ...seedLayoutNodes(id)] };
    if (twin) layouts[twin] ??= { mainNodes: stored ? olderStreamNodes(stored) : seedLayoutNodes(twin) };
  }

  // Layouts outside the category's list are kept as well.
  const entries = Object.entries(layouts).map(([id, entry]) => [id, withoutStreamFields(entry)]);
  return { ...document, layouts: Object.fromEntries(entries) };
}
