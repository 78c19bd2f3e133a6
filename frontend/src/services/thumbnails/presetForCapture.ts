import { categoryOf, type PresetDocument } from '@shared/presets/document';
import { layoutHintForKind, previewNodesOf } from '@shared/presets/layouts/previewNodes';
import { isNodeVisible, type PresetNode } from '@shared/presets/node';
import type { CapturedDesign } from '@shared/thumbnails/capture';
import { mediaAddressForSurface, videoPosterUrlOf } from '@/stores/playback/renditions';
import { withSampleText } from '@/utils/drawing/text/sampleText';

/** The oven has not listed the media library, so a video's poster and lightest file travel in its node. */
function prepareNode(node: PresetNode): PresetNode {
  if (node.type === 'text') return withSampleText(node);
  if (node.type !== 'video' || !node.videoSrc) return node;

  return {
    ...node,
    poster: videoPosterUrlOf(node) ?? undefined,
    videoSrc: mediaAddressForSurface(node.videoSrc),
  };
}

function nodesOf(preset: PresetDocument, layout = layoutHintForKind(categoryOf(preset))): PresetNode[] {
  return preset.layouts ? previewNodesOf(preset, layout) : preset.nodes;
}

/** What the oven draws for a preset: one layout, by default the typical one, filled with sample text. */
export function presetForCapture(preset: PresetDocument, layout?: string): CapturedDesign {
  return { canvasBackground: preset.canvasBackground, nodes: nodesOf(preset, layout).map(prepareNode) };
}

function isShownVideo(node: PresetNode): boolean {
  return node.type === 'video' && Boolean(node.videoSrc) && isNodeVisible(node);
}

export function presetNeedsClip(preset: PresetDocument): boolean {
  return nodesOf(preset).some(isShownVideo);
}
