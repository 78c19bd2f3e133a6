import {
  backgroundKeyOf,
  isMediaSlideNode,
  isVideoNode,
  splitAtBackground,
} from '@shared/frames/backgroundNode';
import type { OutputFrame } from '@shared/frames/outputFrame';
import { type CanvasSize, canvasSizeOf } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { normalizedFit } from '@shared/presets/style/crop';
import { fillCss } from '@shared/presets/style/fill';
import { isTransparentVideo } from '@/stores/playback/renditions';

/** All that a frame shows under the frame gate. */
export interface Backdrop {
  /** Frames with equal keys share one background element. */
  key: string;
  /** The canvas colour; null lets the surface's own colour through. */
  color: string | null;
  beneath: PresetNode[];
  node: PresetNode | null;
  canvasSize: CanvasSize;
}

/** Null for a frame that leaves the surface in its own colour, as an empty frame does. */
export function backdropOf(frame: OutputFrame | null): Backdrop | null {
  if (!frame?.nodes?.length) return null;

  const { background, beneath } = splitAtBackground(frame.nodes);
  const canvasColor = fillCss(frame.canvasBackground);
  const color = canvasColor && canvasColor !== 'transparent' ? canvasColor : null;
  if (!background && !color) return null;

  const key = backgroundKeyOf(background) || `color:${color}`;
  // Each video takes a decoder, also one that nobody can see.
  const seen =
    background && hidesWhatIsBeneath(background) ? beneath.filter((node) => !isVideoNode(node)) : beneath;
  return { key, color, beneath: seen, node: background, canvasSize: canvasSizeOf(frame) };
}

function hidesWhatIsBeneath({ opacity = 1, fit, videoSrc }: PresetNode): boolean {
  return (
    videoSrc !== undefined &&
    opacity === 1 &&
    normalizedFit(fit) !== 'contain' &&
    !isTransparentVideo(videoSrc)
  );
}

/** A video that is the slide itself: it has sound, and must be seen from its very start. */
export function isSlideVideo(backdrop: Backdrop | undefined): boolean {
  return Boolean(backdrop?.node && isMediaSlideNode(backdrop.node) && isVideoNode(backdrop.node));
}
