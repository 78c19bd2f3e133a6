import type { CanvasSize } from '@shared/presets/canvas';
import { normalizedCrop } from '@shared/presets/style/crop';
import { refitCropToSource } from '@shared/presets/style/cropEditing';
import { findNode } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import type { NodeChanges } from '@/utils/editor/document/links';
import { nodePixelSize } from '@/utils/editor/document/nodeLabels';
import { createRendererLogger } from '@/utils/logger';
import { mediaUrlOf } from '@/utils/playback/mediaPaths';
import { addNodes, updateNodes } from '../commands/nodeCommands';
import { buildBackgroundVideoNode, makePictureNode, type PickedMedia, posterOf } from './mediaNodes';
import { probeNaturalSize } from './naturalSize';

const NO_POSTER = 'Failed to resolve video poster on replace; keeping node without one';

const log = createRendererLogger('PresetEditorMedia');

/** Everything that belonged to the media that a node showed before. */
const NO_MEDIA: NodeChanges = {
  src: undefined,
  videoSrc: undefined,
  poster: undefined,
  adjust: undefined,
  isPlaceholder: undefined,
  isSvg: undefined,
  svgOriginalContent: undefined,
  svgColors: undefined,
  svgColorMap: undefined,
  svgModifiedSrc: undefined,
};

/** What was last chosen for each node whose new media is being measured. An earlier choice may take longer. */
const latestChoices = new Map<string, PickedMedia>();

async function sizeOf({
  type,
  relPath,
  videoWidth,
  videoHeight,
}: PickedMedia): Promise<CanvasSize | undefined> {
  return videoWidth && videoHeight
    ? { width: videoWidth, height: videoHeight }
    : probeNaturalSize(relPath, type);
}

/** The crop keeps its centre and zoom, and goes when the new media cannot be measured. */
async function cropForReplacedMedia(nodeId: string, layout: string, item: PickedMedia): Promise<NodeChanges> {
  const natural = findNode(nodeId, layout)?.crop && (await sizeOf(item));
  const node = findNode(nodeId, layout);
  const crop = node && normalizedCrop(node);
  if (!crop) return {};
  if (!natural) {
    log.warn('Replace: new media size unknown; crop dropped, showing cover', { nodeId });
    return { crop: undefined, fit: 'cover' };
  }

  const { width, height } = nodePixelSize(node, useEditorStore.getState().canvasSize);
  return { crop: refitCropToSource(crop, width / height, natural.width / natural.height) };
}

async function replacementFor(nodeId: string, layout: string, item: PickedMedia): Promise<NodeChanges> {
  const media: NodeChanges =
    item.type === 'video'
      ? { type: 'video', videoSrc: item.relPath, poster: await posterOf(item, NO_POSTER) }
      : { type: 'image', src: mediaUrlOf(item.relPath) };
  // A box cut to the old picture would stretch the new one.
  const fit = findNode(nodeId, layout)?.fit === 'fill' ? { fit: 'cover' as const } : {};

  return { ...NO_MEDIA, ...media, ...fit, ...(await cropForReplacedMedia(nodeId, layout, item)) };
}

/**
 * The answer to the media picker: replaces the media of its target, or adds a node. Closes the picker.
 * The media goes to the layout that it was chosen on, however long it takes to measure.
 */
export async function handleMediaSelected(item: PickedMedia): Promise<void> {
  const { mediaPicker, canvasSize, opening, activeLayout: layout } = useEditorStore.getState();
  const isStillOpen = () => useEditorStore.getState().opening === opening;
  useEditorStore.setState({ mediaPicker: null });

  if (mediaPicker?.targetNodeId) {
    const id = mediaPicker.targetNodeId;
    latestChoices.set(id, item);
    const changes = await replacementFor(id, layout, item);
    if (latestChoices.get(id) !== item) return;

    latestChoices.delete(id);
    if (isStillOpen()) updateNodes([{ id, changes }], 'own', layout);
    return;
  }

  const node = await (item.type === 'video'
    ? buildBackgroundVideoNode(item)
    : makePictureNode(item, canvasSize));
  if (isStillOpen()) addNodes([node], 'own', layout);
}
