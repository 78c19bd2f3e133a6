/*
 * Derives a node's label, colour class and content signature from its type and text role. Label
 * and colour class share one table of roles, each with its own fallback for a role that is not in
 * it. Shape labels also need the canvas, because the corner radius is compared with the box's size
 * in pixels.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { roleInfoOf } from '@shared/presets/roles/roleRegistry';
import { nodeRoleOf, type TextRole } from '@shared/presets/roles/textRole';
import { shapeKindOf } from '@shared/presets/style/shapes';

const TEXT_LOOKS: Partial<Record<TextRole, { label: string; colorClass: string }>> = {
  verse: { label: 'Bible verse', colorClass: 'text-verse' },
  'verse-address': { label: 'Verse reference', colorClass: 'text-scripture' },
  'song-lyrics': { label: 'Song words', colorClass: 'text-song' },
};

/** At least one pixel each way, so that it can be divided by. */
export function nodePixelSize(node: PresetNode, canvas: CanvasSize): CanvasSize {
  return { width: Math.max(1, node.width * canvas.width), height: Math.max(1, node.height * canvas.height) };
}

function shapeLabel(node: PresetNode, canvas: CanvasSize): string {
  const kind = shapeKindOf(node.shapeType);
  if (kind !== 'rectangle') return kind === 'circle' ? 'Circle' : 'Triangle';

  const { width, height } = nodePixelSize(node, canvas);
  const radius = node.cornerRadius ?? 0;
  // A box of 200 by 100 pixels is a pill from a radius of 50 upwards. This test has to come before
  // the one for any radius above zero.
  if (radius >= Math.min(width, height) / 2) return 'Pill';
  return radius > 0 ? 'Rounded rect' : 'Rectangle';
}

export function nodeDisplayLabel(node: PresetNode, canvas: CanvasSize): string {
  if (node.type === 'shape') return shapeLabel(node, canvas);
  if (node.isSvg) return 'Graphic';
  if (node.type !== 'text') return node.type === 'image' ? 'Image background' : 'Video background';

  const role = nodeRoleOf(node);
  return TEXT_LOOKS[role]?.label ?? roleInfoOf(role).label;
}

export function nodeSemanticColorClass(node: PresetNode): string {
  if (node.type === 'image' || node.type === 'video') return 'text-preset';
  return TEXT_LOOKS[nodeRoleOf(node)]?.colorClass ?? 'text-secondary';
}

/** Equal for nodes that show the same thing, wherever they lie. */
export function nodeContentSignature(node: PresetNode): string {
  // The defaults make a field that is left out equal to one that spells out the default, such as a
  // shape without a shapeType and a rectangle.
  const { type, src, videoSrc, shapeType = 'rectangle', text = '' } = node;
  // Texts that differ only after their first 80 characters count as equal, and a text's fill is
  // not compared.
  const parts = {
    image: [src],
    video: [videoSrc ?? src],
    shape: [shapeType, node.fill, node.cornerRadius ?? 0, node.stroke, node.strokeWidth ?? 0],
    text: [nodeRoleOf(node), text.slice(0, 80), node.fontSize ?? 0, node.fontFamily],
  };

  return [type, ...parts[type]].join(':');
}
