import type { PresetNode } from '../node';

/** A slide's content in its preset, kept ready so that going live needs no merge. */
export interface MergedSlideData {
  nodes: PresetNode[];
  /** The livestream twin's nodes; empty when the preset has no design for the stream. */
  streamNodes: PresetNode[];
  /** The colour behind all nodes. */
  canvas: string;
  /** The preset that was merged, which is not the slide's own when that one is missing. */
  presetId?: string;
  mergedAt: number;
}
