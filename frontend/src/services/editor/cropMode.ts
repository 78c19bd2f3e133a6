/*
 * Runs the crop mode of the editor, from measuring the picture to closing the session. The crop
 * store holds just the session, while the frame and the crop live on the node, so each command
 * works out a fresh view from both and commits its result through commitCrop. A subscription to
 * the editor store lasts as long as the mode does, and ends it when the node is deselected or can
 * no longer be cropped.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { Point, PresetNode } from '@shared/presets/node';
import { coverCropPatch, cropOrDefault, defaultCropFor, isCroppableNode } from '@shared/presets/style/crop';
import { applyCropRatio, cropZoomLevel, maxCropZoom, zoomCropTo } from '@shared/presets/style/cropEditing';
import { CROP_RATIOS, type CropRatio, type CropSession, useCropStore } from '@/stores/editor/cropStore';
import { findNode } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { notifyWarning } from '@/stores/notifications/notify';
import type { NodeChanges } from '@/utils/editor/document/links';
import { type CroppedFrame, dragCropPicture } from '@/utils/editor/geometry/cropDrag';
import { frameChanges, frameOf, reframe } from '@/utils/editor/geometry/frame';
import { findNodeMedia, focusCanvas } from '@/utils/editor/nodeElements';
import { updateNode } from './commands/nodeCommands';
import { selectNodes } from './commands/selectionCommands';
import { awaitNaturalSize } from './media/naturalSize';

const SIZE_TIMEOUT_MS = 5000;

const canCropNode = (node: PresetNode | undefined) =>
  node !== undefined && isCroppableNode(node) && !node.locked;

/** Ends the watch that closes the crop when its node is no longer selected. */
let stopWatching: (() => void) | undefined;

/**
 * The crop patch is laid over the node before the frame is turned into changes, so that the frame
 * is worked out for the node as it will be, not as it was.
 */
export function cropChanges(node: PresetNode, { frame, crop }: CroppedFrame): NodeChanges {
  const patch = coverCropPatch(crop);
  return { ...patch, ...frameChanges({ ...node, ...patch }, frame, useEditorStore.getState().canvasSize) };
}

export function cropViewOf(node: PresetNode, { sourceAspect, ratio }: CropSession, canvas: CanvasSize) {
  const frame = frameOf(node, canvas);
  // Aspects are width over height: a frame of 400 by 200 gives 2. The crop and both zoom figures
  // are reckoned from this and the aspect of the source.
  const boxAspect = frame.width / frame.height;
  const crop = cropOrDefault(node, boxAspect, sourceAspect);
  const zoom = {
    level: cropZoomLevel(crop, boxAspect, sourceAspect),
    max: maxCropZoom(boxAspect, sourceAspect),
  };

  return { node, frame, crop, boxAspect, sourceAspect, zoom, ratio: CROP_RATIOS[ratio] };
}

/**
 * Undefined without a session, and also when the session's node is not found, so callers need a
 * single check.
 */
export function currentCrop(): ReturnType<typeof cropViewOf> | undefined {
  const { session } = useCropStore.getState();
  const node = session && findNode(session.nodeId);

  return node ? cropViewOf(node, session, useEditorStore.getState().canvasSize) : undefined;
}

function changeSession(changes: Partial<CropSession>): void {
  // Without a session it stays null: a late change cannot bring a closed one back.
  useCropStore.setState(({ session }) => ({ session: session && { ...session, ...changes } }));
}

/** However many times it is called, a session is one undo step. */
export function commitCrop(cropped: CroppedFrame): void {
  const view = currentCrop();
  if (!view) return;

  // The first commit opens an undo step and later ones continue it. The mark is set when
  // updateNode reports success, so after a commit that came to nothing the next one still opens
  // the step.
  const step = useCropStore.getState().session?.hasStep ? 'continue' : 'own';
  if (updateNode(view.node.id, cropChanges(view.node, cropped), step)) changeSession({ hasStep: true });
}

export function exitCrop(): void {
  // The bar is about to go, and the keyboard must not be left with nothing.
  if (document.activeElement?.closest('[data-crop-bar]')) focusCanvas();

  // Works with no session too, which lets enterCrop call it first, and lets it end a wait for a
  // picture that has no session yet.
  stopWatching?.();
  stopWatching = undefined;
  useCropStore.setState({ session: null });
}

export async function enterCrop(nodeId: string): Promise<void> {
  if (!canCropNode(findNode(nodeId))) return;

  exitCrop();
  selectNodes([nodeId]);
  // The store calls this on any change of its state, so locking or deleting the node ends the mode
  // as well as deselecting it. It is set up after selectNodes, and before the wait, so that
  // changes during the wait count.
  const watch = useEditorStore.subscribe(({ selectedIds }) => {
    if (!selectedIds.includes(nodeId) || !canCropNode(findNode(nodeId))) exitCrop();
  });
  stopWatching = watch;

  const natural = await awaitNaturalSize(findNodeMedia(nodeId), SIZE_TIMEOUT_MS);
  // The subscription doubles as a token. If the mode was closed or entered anew during the wait,
  // stopWatching holds something else, and this call must leave the newer state alone.
  if (stopWatching !== watch) return;
  if (!natural) {
    exitCrop();
    notifyWarning("Couldn't start cropping.", { description: "The picture hasn't loaded." });
    return;
  }

  useCropStore.setState({
    session: { nodeId, sourceAspect: natural.width / natural.height, ratio: 'free', hasStep: false },
  });
  const view = currentCrop();
  // A node without a crop gets its starting one written at once. That is already the session's
  // undo step, and later changes continue it.
  if (view && !view.node.crop) commitCrop(view);
}

export function resetCrop(): void {
  const view = currentCrop();
  if (view) commitCrop({ frame: view.frame, crop: defaultCropFor(view.boxAspect, view.sourceAspect) });
}

export function setCropZoom(level: number): void {
  const view = currentCrop();
  if (view)
    commitCrop({ frame: view.frame, crop: zoomCropTo(view.crop, level, view.boxAspect, view.sourceAspect) });
}

export function setCropRatio(ratio: CropRatio): void {
  // The ratio goes into the session first, because the view below reads it from there. A choice
  // without a ratio of its own stops after that and leaves the crop as it is.
  changeSession({ ratio });
  const view = currentCrop();
  if (!view?.ratio) return;

  // The frame is put at 0, 0, so the box comes back relative to the frame's own corner. Reframe
  // then applies that box to the frame where it really stands.
  const { box, crop } = applyCropRatio(
    { ...view.frame, x: 0, y: 0 },
    view.crop,
    view.ratio,
    view.sourceAspect,
  );
  commitCrop({ frame: reframe(view.frame, box), crop });
}

/** By canvas pixels. */
export function nudgeCrop(step: Point): void {
  const view = currentCrop();
  if (view) commitCrop(dragCropPicture(view, step));
}
