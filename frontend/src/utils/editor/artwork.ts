/*
 * Turns a choice in the editor, whether a shape, a background fill or SVG markup, into a node
 * ready to be placed on a canvas. Shapes and fills start from makeSquare and override parts of it,
 * while a picture is built from scratch with its markup and colours inside. Sizes are given in
 * pixels, and centredBox places them on the canvas.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import { mintNodeId, type PresetNode } from '@shared/presets/node';
import { fullRoundCornerRadius } from '@shared/presets/style/shapes';
import { extractSvgColors } from '@shared/svg/svgColorUtils';
import { svgToDataUrl } from '@shared/svg/svgDataUrl';
import { centredBox, makeSquare } from './document/newNodes';

export interface ShapeChoice extends Pick<PresetNode, 'shapeType' | 'cornerRadius'> {
  label: string;
  size: CanvasSize;
}

const SQUARE = { width: 200, height: 200 };

export const BASIC_SHAPES: readonly ShapeChoice[] = [
  { label: 'Square', shapeType: 'rectangle', cornerRadius: 0, size: SQUARE },
  { label: 'Circle', shapeType: 'circle', cornerRadius: fullRoundCornerRadius, size: SQUARE },
  { label: 'Triangle', shapeType: 'triangle', cornerRadius: 0, size: SQUARE },
];

export const ROUNDED_SHAPES: readonly ShapeChoice[] = [
  { label: 'Rounded', shapeType: 'rectangle', cornerRadius: 16, size: SQUARE },
  {
    label: 'Pill',
    shapeType: 'rectangle',
    cornerRadius: fullRoundCornerRadius,
    size: { width: 300, height: 80 },
  },
];

export function makeShapeNode(
  { shapeType, cornerRadius, size }: ShapeChoice,
  canvas: CanvasSize,
): PresetNode {
  // The order of the spreads matters: the centred box must come after the square to replace its
  // position and size.
  return { ...makeSquare(canvas), ...centredBox(size, canvas), shapeType, cornerRadius };
}

export function makeBackgroundFillNode(fill: string, canvas: CanvasSize): PresetNode {
  // Node boxes are fractions of the canvas, so a width and height of 1 cover it whole.
  return { ...makeSquare(canvas), x: 0, y: 0, width: 1, height: 1, fill };
}

/** A picture that carries its own markup, so that the design needs no file and the picture can be recoloured. */
export function makeSvgNode(svg: string, longerSide: number, canvas: CanvasSize): PresetNode {
  // Markup without a viewBox of this form counts as 1 by 1 and gets a square box. A viewBox of 100
  // by 50 with a longer side of 200 gives a scale of 2, so a box of 200 by 100.
  const [, width = 1, height = 1] = /viewBox="0 0 ([\d.]+) ([\d.]+)"/.exec(svg)?.map(Number) ?? [];
  const scale = longerSide / Math.max(width, height);

  return {
    id: mintNodeId(),
    type: 'image',
    ...centredBox({ width: width * scale, height: height * scale }, canvas),
    src: svgToDataUrl(svg),
    fit: 'fill',
    isSvg: true,
    svgOriginalContent: svg,
    svgColors: extractSvgColors(svg).map((color) => color.hex),
  };
}
