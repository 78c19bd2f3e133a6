/*
 * Converts a stored preset, whose boxes are fractions of the canvas, into an engine frame measured
 * in projector pixels. convertKonvaPresetToFrame sorts the nodes and drops the hidden ones, then
 * splits them: text nodes become runs of a single text layer, while shapes, images and videos each
 * become a layer of their own. The node converters share designBox and boxOnCanvas for geometry
 * and poseOf for rotation, scale and stacking. Missing properties get defaults along the way,
 * since a stored node may lack any of them.
 */
import { createLogger } from '@backend/utils/logger';
import type {
  EngineFrame,
  FrameLayer,
  PictureLayer,
  ShapeLayer,
  TextRun,
  VideoLayer,
} from '@shared/engineFeed/engineFrame';
import { designVideoLoops } from '@shared/media/videoLoops';
import { denormalizeNode, PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import type { Box, PresetNode } from '@shared/presets/node';
import { sortNodesByZIndex } from '@shared/presets/stacking';
import { applySvgColorMapExtended } from '@shared/svg/svgColorUtils';
import { isSvgDataUrl, svgFromDataUrl, svgToDataUrl } from '@shared/svg/svgDataUrl';

type StoredNode = Partial<PresetNode>;

interface PresetData {
  name?: string;
  canvasBackground?: string;
  nodes?: readonly StoredNode[];
}

/**
 * Captures from the media folder onward, with a library folder directly before it if there is one.
 * Either slash is accepted, so Windows paths match too.
 */
const MEDIA_FOLDER_PATH = /[/\\]((?:library[/\\])?media[/\\].*)$/;

const logger = createLogger('FrameConverter');

/**
 * missingSize is a fraction like the stored sizes: 1 fills the canvas and 0 leaves the box without
 * extent. It applies to width and height separately.
 */
function designBox({ x = 0, y = 0, width, height }: StoredNode, missingSize: number): Box {
  return denormalizeNode(
    { x, y, width: width ?? missingSize, height: height ?? missingSize },
    PROJECTOR_CANVAS_SIZE,
  );
}

function boxOnCanvas(node: StoredNode): Box {
  const box = designBox(node, 0);

  // Shifts the box back inside the canvas without resizing it. The outer max wins when the box is
  // larger than the canvas: a width of 2400 gives a limit of -480, so x becomes 0. The scale is
  // not part of this sum.
  return {
    ...box,
    x: Math.max(0, Math.min(box.x, PROJECTOR_CANVAS_SIZE.width - box.width)),
    y: Math.max(0, Math.min(box.y, PROJECTOR_CANVAS_SIZE.height - box.height)),
  };
}

function poseOf({ rotation, scaleX, scaleY, zIndex }: StoredNode) {
  // A scale of 0 counts as missing and becomes 1.
  return { rotation: rotation || 0, scaleX: scaleX || 1, scaleY: scaleY || 1, zIndex: zIndex || 0 };
}

function convertTextNode(node: StoredNode): TextRun {
  const { text = '', fontFamily, fontWeight, align = 'center', lineBackground, textType } = node;
  const { x, y, width, height } = boxOnCanvas(node);
  const { scaleX, scaleY, zIndex } = poseOf(node);
  // The x of a run is the point its alignment refers to, not the left edge. For a box at 480 with
  // width 960 that is 480 for left, 960 for center and 1440 for right; another alignment falls
  // back to the left edge.
  const anchorX = { left: x, center: x + width / 2, right: x + width }[align] ?? x;

  // A run has no scale fields, so the scale is multiplied into its sizes here. The font follows
  // the vertical scale and the wrap width the horizontal one, while y is the middle of the
  // unscaled box.
  return {
    content: text,
    style: {
      fontSize: (node.fontSize || 24) * scaleY,
      color: node.fill || '#FFFFFF',
      align,
      fontFamily,
      fontWeight,
      wordWrapWidth: width * scaleX,
    },
    layout: { x: anchorX, y: y + height / 2, maxWidth: width * scaleX, maxHeight: height * scaleY },
    zIndex,
    lineBackground,
    textType,
  };
}

function convertShapeNode(node: StoredNode): ShapeLayer {
  const { fill, stroke, strokeWidth = 0, cornerRadius = 0 } = node;
  return {
    type: 'SHAPE',
    shape: 'rectangle',
    ...boxOnCanvas(node),
    ...poseOf(node),
    fill: fill || '#FFFFFF',
    stroke,
    strokeWidth,
    cornerRadius,
  };
}

function convertImageNode(node: StoredNode): PictureLayer {
  const { src = '', fit = 'contain', svgColorMap } = node;
  const isSvg = node.isSvg === true || isSvgDataUrl(src);
  // Markup is needed only for an SVG with at least one colour to replace. The stored original is
  // preferred, and src is decoded only when there is none.
  const markup =
    isSvg && Object.keys(svgColorMap ?? {}).length > 0 && (node.svgOriginalContent || svgFromDataUrl(src));
  const recolored =
    markup &&
    applySvgColorMapExtended(markup, svgColorMap, (skipped) =>
      logger.warn('Skipped unknown color map values', { count: skipped.length, skipped }),
    );

  // Without recoloured markup the layer keeps src as it was, so a plain picture or an SVG with an
  // empty map passes through unchanged.
  return {
    type: 'IMAGE',
    src: recolored ? svgToDataUrl(recolored) : src,
    ...boxOnCanvas(node),
    ...poseOf(node),
    fit,
    isSvg,
    svgColorMap,
  };
}

/** The path by which a video is loaded; empty for a source that does not outlive its page. */
export function resolveVideoPath(source: string): string {
  if (source.startsWith('blob:')) {
    logger.info('Blob URL detected - invalid for persistence!');
    return '';
  }
  if (!/^(file:\/\/|\/)/.test(source)) return source.replace(/^(media|app):\/\//, '');

  const path = source.replace(/^file:\/\//, '');
  // A path with no media folder in it is returned whole, and its slashes are not touched.
  return MEDIA_FOLDER_PATH.exec(path)?.[1]?.replaceAll('\\', '/') ?? path;
}

function convertVideoNode(node: StoredNode): VideoLayer | null {
  const relPath = resolveVideoPath(node.videoSrc || node.src || '');
  // Covers a node with no source at all as well as a blob URL, since both resolve to an empty
  // path.
  if (!relPath) {
    logger.info('No valid videoSrc, skipping');
    return null;
  }

  // Unlike the other nodes, a video without a size fills the canvas, and its box is not pulled
  // back inside the edges.
  return {
    type: 'VIDEO',
    mediaType: 'video',
    relPath,
    ...designBox(node, 1),
    ...poseOf(node),
    fit: node.fit ?? 'cover',
    loopVideo: designVideoLoops(node),
  };
}

/**
 * Text yields null because its nodes are gathered into runs elsewhere; an unknown type yields null
 * too and so disappears from the frame.
 */
function convertNodeToLayer(node: StoredNode): FrameLayer | null {
  if (node.type === 'shape') return convertShapeNode(node);
  if (node.type === 'image') return convertImageNode(node);
  return node.type === 'video' ? convertVideoNode(node) : null;
}

/** Turns a design into typed layers: its background, its shapes and media in order, and all text on top. */
export function convertKonvaPresetToFrame(
  { name, canvasBackground, nodes = [] }: PresetData,
  frameId: string,
): EngineFrame {
  // Only an explicit false hides a node; one without the property is shown. Sorting first lets
  // both the layers and the text runs inherit the stacking order.
  const visible = sortNodesByZIndex(nodes).filter((node) => node.visible !== false);
  const runs = visible.filter((node) => node.type === 'text').map(convertTextNode);
  const color = canvasBackground && canvasBackground !== 'transparent' ? canvasBackground : '#000000';

  // The background is added whatever the nodes are, so the list is never empty, which frame
  // validation would refuse. The flatMap drops nodes that converted to null.
  const layers: FrameLayer[] = [
    { type: 'BACKGROUND', color },
    ...visible.flatMap((node) => convertNodeToLayer(node) ?? []),
  ];
  // Pushed last, so text lies above the other layers even if its own zIndex is lower.
  if (runs.length > 0) layers.push({ type: 'TEXT', runs });

  logger.info(`Converted "${name}": ${nodes.length} nodes to ${layers.length} layers`);
  return {
    frameId,
    output: 'MAIN',
    layers,
    metadata: {},
    present: { vsync: true, targetFps: 60, transition: { kind: 'fade', durationMs: 250 } },
  };
}
