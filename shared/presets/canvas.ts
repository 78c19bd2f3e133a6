import type { Box } from './node';

export interface CanvasSize {
  width: number;
  height: number;
}

export const PROJECTOR_CANVAS_SIZE: Readonly<CanvasSize> = Object.freeze({ width: 1920, height: 1080 });

export function canvasSizeOf(document: { canvasSize?: CanvasSize } | null | undefined): CanvasSize {
  return document?.canvasSize ?? PROJECTOR_CANVAS_SIZE;
}

/** The default canvas is never written into a document. */
export function canvasSizeForSave({ width, height }: CanvasSize): CanvasSize | undefined {
  const isDefault = width === PROJECTOR_CANVAS_SIZE.width && height === PROJECTOR_CANVAS_SIZE.height;
  return isDefault ? undefined : { width, height };
}

export const toFractionX = (pixels: number, canvas: CanvasSize): number => pixels / canvas.width;
export const toFractionY = (pixels: number, canvas: CanvasSize): number => pixels / canvas.height;
export const toPixelsX = (fraction: number, canvas: CanvasSize): number =>
  Math.round(fraction * canvas.width);
export const toPixelsY = (fraction: number, canvas: CanvasSize): number =>
  Math.round(fraction * canvas.height);

/** A copy of a stored node with its box in whole canvas pixels. */
export function denormalizeNode<Node extends Box>(node: Node, canvas: CanvasSize): Node {
  return {
    ...node,
    x: toPixelsX(node.x, canvas),
    y: toPixelsY(node.y, canvas),
    width: toPixelsX(node.width, canvas),
    height: toPixelsY(node.height, canvas),
  };
}

/** A box given in canvas pixels, as the fractions a node stores. */
export function boxToFractions(box: Box, canvas: CanvasSize): Box {
  return {
    x: toFractionX(box.x, canvas),
    y: toFractionY(box.y, canvas),
    width: toFractionX(box.width, canvas),
    height: toFractionY(box.height, canvas),
  };
}
