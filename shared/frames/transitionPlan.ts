/*
 * Compares a staged frame with the one on screen and sorts its nodes by id into stable, changed,
 * entering and exiting. The background is chosen from the new frame first, since its id must be
 * left out of both sides before they are compared.
 */
import type { PresetNode } from '../presets/node';
import { findBackgroundNode } from './backgroundNode';
import type { OutputFrame } from './outputFrame';

/** How the nodes of a staged frame relate to those on screen. The background is in none of the lists. */
export interface FrameTransitionPlan {
  fromFrameId: string | null;
  /**
   * Null when the new frame has no node that can serve as background.
   */
  bgNodeId: string | null;
  stableNodeIds: string[];
  enteringNodeIds: string[];
  exitingNodeIds: string[];
  changedNodeIds: string[];
}

/**
 * Defaults are filled in so that an absent field and its explicit default, such as opacity 1, give
 * the same string.
 */
function lookOf(node: PresetNode): string {
  return JSON.stringify([
    node.type,
    node.x,
    node.y,
    node.width,
    node.height,
    node.rotation ?? 0,
    node.scaleX ?? 1,
    node.scaleY ?? 1,
    node.opacity ?? 1,
    node.visible ?? true,
    node.zIndex ?? 0,
    node.fill,
    node.stroke,
    node.strokeWidth ?? 0,
    node.cornerRadius ?? 0,
    node.blendMode ?? 'normal',
    node.src,
    node.videoSrc,
    node.fit,
    node.svgColorMap,
  ]);
}

function sameVisualNode(a: PresetNode, b: PresetNode): boolean {
  return lookOf(a) === lookOf(b);
}

export function planFrameTransition(from: OutputFrame | null, to: OutputFrame): FrameTransitionPlan {
  const bgNodeId = findBackgroundNode(to.nodes)?.id ?? null;
  // Without a frame or nodes the map is empty, so on a first frame everything but the background
  // enters.
  const byId = (frame: OutputFrame | null) =>
    new Map(frame?.nodes?.filter(({ id }) => id !== bgNodeId).map((node) => [node.id, node]));
  const oldNodes = byId(from);
  const newNodes = byId(to);

  const plan: FrameTransitionPlan = {
    fromFrameId: from?.frameId ?? null,
    bgNodeId,
    stableNodeIds: [],
    enteringNodeIds: [],
    exitingNodeIds: [...oldNodes.keys()].filter((id) => !newNodes.has(id)),
    changedNodeIds: [],
  };

  for (const [id, node] of newNodes) {
    const old = oldNodes.get(id);
    // Text goes to the changed list even when its look is equal, as the look doesn't include the
    // words.
    if (!old) plan.enteringNodeIds.push(id);
    else if (node.type !== 'text' && sameVisualNode(old, node)) plan.stableNodeIds.push(id);
    else plan.changedNodeIds.push(id);
  }
  return plan;
}
