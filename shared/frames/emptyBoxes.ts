import { isNodeVisible, type PresetNode } from '../presets/node';
import { coversCanvas } from './backgroundNode';
import type { LayerType } from './layerType';

const isBox = (node: PresetNode) => node.type === 'shape' || node.streamBackgroundKind !== undefined;

/**
 * The boxes of a lower third whose words are not there. On the stream they would lie over the camera for
 * nothing. What fills the canvas is scenery, and a design without any texts means its boxes.
 */
export function emptyBoxesOf(
  nodes: readonly PresetNode[],
  hiddenTypes: ReadonlySet<LayerType>,
): ReadonlySet<string> {
  const texts = nodes.filter((node) => node.type === 'text');
  const hasWords = texts.some((text) => isNodeVisible(text) && text.text?.trim());
  if (texts.length === 0 || (hasWords && !hiddenTypes.has('text'))) return new Set();

  return new Set(nodes.filter((node) => isBox(node) && !coversCanvas(node)).map(({ id }) => id));
}
