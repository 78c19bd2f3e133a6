import type { OutputFrame } from '@shared/frames/outputFrame';
import { type LayerName, otherLayer } from './layerNames';

export interface GateLayers extends Record<LayerName, OutputFrame | null> {
  /** The layer that holds the role's visible frame. */
  front: LayerName;
}

export const EMPTY_GATE: GateLayers = { A: null, B: null, front: 'A' };

/**
 * The gate's layers after a change of its role's frames; the same record when nothing changes.
 * A gate turns only when its own visible frame does, whatever the other outputs do.
 */
export function assignGateLayers(
  layers: GateLayers,
  visible: OutputFrame | null,
  staged: OutputFrame | null,
): GateLayers {
  let next = layers;

  if (visible && next[next.front]?.frameId !== visible.frameId) {
    next = { ...withInBack(next, visible), front: otherLayer(next.front) };
  }
  return staged ? withInBack(next, staged) : next;
}

function withInBack(layers: GateLayers, frame: OutputFrame): GateLayers {
  const back = otherLayer(layers.front);
  return layers[back]?.frameId === frame.frameId ? layers : { ...layers, [back]: frame };
}

/** Once a turn has ended, the outgoing frame goes, and its videos with it. */
export function withoutOutgoing(layers: GateLayers): GateLayers {
  return { ...layers, [otherLayer(layers.front)]: null };
}
