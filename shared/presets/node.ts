import type { SVGGradientFill } from '../svg/svgGradient';
import type { TextRole } from './roles/textRole';

export const DEFAULT_FONT_FAMILY = 'Inter';
export const DEFAULT_LINE_HEIGHT = 1.2;
/** The smallest that can be read from afar. Text gets smaller only where it would otherwise run out of its box. */
export const SMALLEST_FONT_SIZE = 24;

export type PresetNodeType = 'text' | 'shape' | 'image' | 'video';
export type TextAlign = 'left' | 'center' | 'right';
export type VerticalAlign = 'top' | 'middle' | 'bottom';
export type MediaFit = 'cover' | 'contain' | 'fill' | 'none' | 'scale-down';
export type TextResizeMode = 'auto-height' | 'fixed';

export interface Point {
  x: number;
  y: number;
}

/** A rectangle by its top-left corner. */
export interface Box extends Point {
  width: number;
  height: number;
}

export interface NodeShadow {
  type?: 'shadow';
  /** Only `false` turns the shadow off. */
  enabled?: boolean;
  color: string;
  opacity: number;
  radius: number;
  offset?: Point;
}

/** Coloured bars behind the lines of a text. */
export interface LineBackground {
  isEnabled?: boolean;
  mode?: 'fit' | 'full' | 'block';
  color?: string;
  opacity?: number;
  /** Vertical padding of a bar; it pads one and a half times as much at the sides. */
  height?: number;
  cornerRadius?: number;
  spacing?: number;
}

export interface GradientFill {
  type?: 'linear' | 'radial';
  direction?: string;
  /** `position` runs from 0 to 100. */
  stops: { color: string; position: number }[];
}

export interface NodeTexture {
  type?: string;
  /** Strength, 0 to 100. */
  intensity?: number;
  /** A light texture is white, for dark backgrounds; a dark one is black. */
  theme?: 'light' | 'dark';
  animate?: boolean;
  scale?: number;
  /** In percent of the box. */
  offset?: Point;
}

/** Slider values by name, beside the locator of the unedited original. */
export interface NodeAdjust {
  src: string;
  poster?: string;
  exposure?: number;
  brightness?: number;
  contrast?: number;
  highlights?: number;
  shadows?: number;
  blackPoint?: number;
  saturation?: number;
  vibrance?: number;
  warmth?: number;
  tint?: number;
  vignette?: number;
}

export type SvgColorReplacement = string | GradientFill | SVGGradientFill;

/** Top-left, top-right, bottom-right, bottom-left. */
export type CornerRadii = [number, number, number, number];

interface CommonFields extends Box {
  id: string;
  type: PresetNodeType;
  zIndex?: number;
  /** Degrees, clockwise, about the centre. */
  rotation?: number;
  scaleX?: number;
  scaleY?: number;
  /** Only `false` hides the node. */
  visible?: boolean;
  /** Older name of `visible`. */
  isVisible?: boolean;
  locked?: boolean;
  opacity?: number;
  blendMode?: string;
  isMask?: boolean;
  /** The box's own text is only a sample. */
  isPlaceholder?: boolean;
  groupId?: string;
  /** Shared by linked copies of one node on other layouts or pages. */
  linkId?: string;
  streamBackgroundKind?: 'color' | 'clone-main';
  /** Where a stream band that fills the canvas lies when it is made lower again. */
  streamBandPosition?: 'top' | 'center' | 'bottom';
  /** A colour, or a gradient record as JSON text. */
  fill?: string;
  cornerRadius?: number;
  cornerRadii?: CornerRadii;
  texture?: NodeTexture;
}

interface TextFields {
  text?: string;
  role?: TextRole;
  /** Older name of the role, read only when `role` is absent. */
  textType?: string;
  roleMetadata?: Record<string, unknown>;
  fontSize?: number;
  fontFamily?: string;
  fontWeight?: string | number;
  fontStyle?: 'normal' | 'italic';
  textTransform?: 'none' | 'uppercase' | 'lowercase' | 'capitalize';
  align?: TextAlign;
  verticalAlign?: VerticalAlign;
  letterSpacing?: number;
  lineHeight?: number;
  wordWrap?: boolean;
  resizeMode?: TextResizeMode;
  /** Older form of `resizeMode`. */
  autoHeight?: boolean;
  textEffect?: 'none' | 'solid';
  effectColor?: string;
  effectPadding?: Point;
  shadow?: NodeShadow;
  lineBackground?: LineBackground;
  /** Ties properties to a token group of the preset's pack; the bucket "custom" ties none. */
  tokenBinding?: { bucket: string; linkedProperties: string[] };
  /** Set by hand, so they win over the pack. */
  manualOverrides?: {
    fontFamily?: string;
    fontWeight?: string | number;
    lineHeight?: number;
    fontSize?: number;
    fill?: string;
  };
  /** Older numbering of lyric-line boxes. */
  lyricLineIndex?: number;
  barIndex?: number;
}

interface ShapeFields {
  shapeType?: string;
  stroke?: string;
  strokeWidth?: number;
}

interface MediaFields {
  src?: string;
  fit?: MediaFit;
  /** The visible part, in fractions of the picture. */
  crop?: Box;
  adjust?: NodeAdjust;
  isSvg?: boolean;
  svgOriginalContent?: string;
  svgColors?: string[];
  svgColorMap?: Record<string, SvgColorReplacement>;
  svgModifiedSrc?: string;
  videoSrc?: string;
  poster?: string;
  autoLoop?: boolean;
  muted?: boolean;
  playbackRate?: number;
}

/**
 * One element of a design. Its box is in fractions of the canvas; every other length is in canvas
 * pixels and does not scale with the box.
 */
export interface PresetNode extends CommonFields, TextFields, ShapeFields, MediaFields {}

/** A node that carries a video source is a video, whatever its `type` says. */
export function nodeTypeOf(node: Pick<PresetNode, 'type' | 'videoSrc'>): PresetNodeType {
  return node.videoSrc ? 'video' : node.type;
}

export function isNodeVisible(node: Pick<PresetNode, 'visible' | 'isVisible'>): boolean {
  return node.visible !== false && node.isVisible !== false;
}

export function textResizeMode(resizeMode?: TextResizeMode, autoHeight?: boolean): TextResizeMode {
  return resizeMode ?? (autoHeight === false ? 'fixed' : 'auto-height');
}

let mintedNodes = 0;

export function mintNodeId(prefix: 'node' | 'stream' = 'node'): string {
  mintedNodes += 1;
  return `${prefix}-${Date.now()}-${mintedNodes}`;
}
