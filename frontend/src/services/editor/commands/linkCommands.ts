/*
 * Puts a copy of a node from another layout on the current page and ties the two by a shared link
 * id, or unties a node again. The copy and the source's id are built into one set of layouts and
 * committed once, so a single undo removes both.
 */
import { mapLayoutPages } from '@shared/presets/layouts/layoutPages';
import { currentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { withNodesStacked } from '@/utils/editor/document/layerOrder';
import { type PoolNode, tidyLinks } from '@/utils/editor/document/links';
import { copiesOf, mintSharedId } from '@/utils/editor/document/newNodes';
import { commitLayouts } from './historyCommands';
import { addNodes, updateNode, withNodes } from './nodeCommands';

/** Adds a node of another layout as a linked copy; as a plain one when this page is in the link already. */
export function bringOverNode({
  sourceLayout,
  sourcePage,
  sourceCanvas: _canvas,
  ...source
}: PoolNode): void {
  const copies = copiesOf([source]);
  const linkId = source.linkId ?? mintSharedId('link');
  const isFromHere = sourceLayout === useEditorStore.getState().activeLayout && sourcePage === 0;

  // A page holds at most one node of a link through this path; a further copy goes in without the
  // id.
  if (isFromHere || currentNodes().some((node) => node.linkId === linkId)) {
    addNodes(copies);
    return;
  }

  const linkedCopies = copies.map((copy) => ({ ...copy, linkId }));
  const withCopy = withNodes(withNodesStacked(currentNodes(), linkedCopies));
  // A freshly minted id must reach the source too, or the copy would be linked to nothing.
  const linked = mapLayoutPages(withCopy, (nodes, at) =>
    at.layout === sourceLayout && at.page === sourcePage
      ? nodes.map((node) => (node.id === source.id ? { ...node, linkId } : node))
      : nodes,
  );

  commitLayouts(tidyLinks(linked), { step: 'own', select: copies.map((copy) => copy.id) });
}

export function makeSeparate(id: string): void {
  updateNode(id, { linkId: undefined }, 'own');
}
