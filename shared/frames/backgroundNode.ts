import { isNodeVisible, nodeTypeOf, type PresetNode } from '../presets/node';
import { sortNodesByZIndex } from '../presets/stacking';

/** Reserved for the full-frame picture or video of a media slide. */
export const MEDIA_SLIDE_NODE_ID = '__media-slide__';

const EDGE_TOLERANCE = 0.001;

export function isMediaSlideNode(node: Pick<PresetNode, 'id'>): boolean {
  return node.id === MEDIA_SLIDE_NODE_ID;
}

/** The file that a picture or video node shows. */
export function mediaSourceOf(node: PresetNode): string | undefined {
  if (node.videoSrc) return node.videoSrc;
  return node.type === 'image' || node.type === 'video' ? node.src : undefined;
}

export function isVideoNode(node: PresetNode): boolean {
  return nodeTypeOf(node) === 'video';
}

export function coversCanvas({ x, y, width, height }: PresetNode): boolean {
  return (
    x <= EDGE_TOLERANCE &&
    y <= EDGE_TOLERANCE &&
    x + width >= 1 - EDGE_TOLERANCE &&
    y + height >= 1 - EDGE_TOLERANCE
  );
}

const isBlended = (node: PresetNode) => (node.blendMode ?? 'normal') !== 'normal';

function canBeBackground(node: PresetNode): boolean {
  if (!coversCanvas(node) || isBlended(node)) return false;
  if (node.type === 'shape') return (node.shapeType ?? 'rectangle') === 'rectangle';
  return mediaSourceOf(node) !== undefined;
}

export interface SplitNodes {
  /** What goes on under the frame gate from slide to slide. */
  background: PresetNode | null;
  /** Full-canvas nodes that lie below the background, such as a colour behind a video. */
  beneath: PresetNode[];
  /** What the frame gate swaps. */
  above: PresetNode[];
}

/**
 * The background is taken from the full-canvas nodes at the bottom of the paint order, so lifting it out
 * never changes what covers what. Among those a video wins over a picture, and a picture over a shape. Of several
 * videos the highest is the one that is seen. A design in which something blends with what lies under it is
 * drawn as one piece.
 */
export function splitAtBackground(nodes: readonly PresetNode[] = []): SplitNodes {
  const painted = sortNodesByZIndex(nodes.filter(isNodeVisible));

  const mediaSlideNode = painted.find(isMediaSlideNode);
  if (mediaSlideNode) {
    return {
      background: mediaSlideNode,
      beneath: [],
      above: painted.filter((node) => node !== mediaSlideNode),
    };
  }

  const firstOther = painted.findIndex((node) => !canBeBackground(node));
  const covers = firstOther === -1 ? painted : painted.slice(0, firstOther);
  const background = covers.findLast(isVideoNode) ?? covers.find(mediaSourceOf) ?? covers[0];
  if (!background || painted.some(isBlended)) return { background: null, beneath: [], above: painted };

  const position = painted.indexOf(background);
  return { background, beneath: painted.slice(0, position), above: painted.slice(position + 1) };
}

export function findBackgroundNode(nodes: readonly PresetNode[] | undefined): PresetNode | null {
  return splitAtBackground(nodes).background;
}

/** Equal for two backgrounds exactly when the same content goes on; empty for none. */
export function backgroundKeyOf(node: PresetNode | null | undefined): string {
  if (!node) return '';

  const source = mediaSourceOf(node);
  if (source === undefined) return `fill:${JSON.stringify([node.fill, node.texture])}`;

  // A video shown as a slide starts at its beginning and has sound, even if it was just the background.
  const use = isMediaSlideNode(node) ? 'slide' : 'background';
  const recolouring = node.svgColorMap ? JSON.stringify(node.svgColorMap) : '';
  return `${use}:${source}${recolouring}`;
}
