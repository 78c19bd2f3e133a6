import { type CanvasSize, toPixelsX } from '@shared/presets/canvas';
import { type EmphasisRun, parseEmphasisRuns } from '@shared/presets/emphasis';
import { DEFAULT_LINE_HEIGHT, type PresetNode } from '@shared/presets/node';
import { roleDefaultText } from '@shared/presets/roles/roleRegistry';
import { effectiveRoleOf } from '@shared/presets/roles/textRole';
import {
  columnStyle,
  DEFAULT_FONT_SIZE,
  emphasisStyle,
  type Typeface,
  typefaceStyle,
  wordBreakStyle,
} from './textStyle';

/** Where a line may break to fit its box, from the strictest to the freest. */
export const LINE_BREAKS = ['never', 'between-words', 'anywhere'] as const;
type LineBreaks = (typeof LINE_BREAKS)[number];

export interface TextBlockRequest extends Omit<Typeface, 'fontSize'> {
  text: string;
  maxWidth: number;
  /** The size that `letterSpacing` was designed for. */
  baseFontSize: number;
  lineBreaks: LineBreaks;
  columns?: number;
}

/** Finds the words in a drawn text box, which is often larger than they are. */
export const TEXT_CONTENT_SELECTOR = '[data-text-content]';

const AUTO_HEIGHT_MARGIN = 8;
const LARGEST_FRACTION = 2;

let host: HTMLElement | undefined;

function measuringHost(): HTMLElement {
  if (host?.isConnected) return host;

  host = document.body.appendChild(document.createElement('div'));
  host.ariaHidden = 'true';
  // Strict containment keeps a measurement from laying out the rest of the page.
  host.style.cssText = 'position:fixed;top:0;left:0;width:0;height:0;visibility:hidden;contain:strict';
  return host;
}

/** Wider than `wrapWidth` when a word is and may not break. */
function measureRuns(
  runs: EmphasisRun[],
  face: Typeface,
  wrapWidth: number,
  lineBreaks: LineBreaks = 'anywhere',
  columns = 1,
): CanvasSize {
  const isWrapped = lineBreaks !== 'never';
  const probe = document.createElement('div');
  Object.assign(probe.style, typefaceStyle(face), wordBreakStyle(runs.map(({ text }) => text).join('')), {
    position: 'absolute',
    width: isWrapped ? `${wrapWidth}px` : 'max-content',
    whiteSpace: isWrapped ? 'pre-wrap' : 'pre',
    ...(lineBreaks === 'between-words' && { overflowWrap: 'normal' }),
    ...columnStyle(columns),
  });

  for (const run of runs) {
    const span = probe.appendChild(document.createElement('span'));
    span.textContent = run.text;
    Object.assign(span.style, emphasisStyle(run, face.fontWeight));
  }

  const { width, height } = measuringHost().appendChild(probe).getBoundingClientRect();
  const { scrollWidth, clientWidth } = probe;
  probe.remove();
  if (!isWrapped) return { width, height };
  return { width: scrollWidth > clientWidth ? scrollWidth : wrapWidth, height };
}

export function measureTextBlock(fontSize: number, request: TextBlockRequest): CanvasSize {
  const { text, maxWidth, baseFontSize, lineBreaks, columns, letterSpacing = 0 } = request;
  const spacing = baseFontSize > 0 ? (letterSpacing * fontSize) / baseFontSize : letterSpacing;

  return measureRuns(
    parseEmphasisRuns(text),
    { ...request, fontSize, letterSpacing: spacing },
    maxWidth,
    lineBreaks,
    columns,
  );
}

/** The height in canvas pixels that a text node needs; the stored height of any other node. */
export function measureTextNodeHeight(node: PresetNode, canvas: CanvasSize): number {
  if (node.type !== 'text') return node.height;

  const text = node.text || roleDefaultText(effectiveRoleOf(node));
  const width = node.width <= LARGEST_FRACTION ? toPixelsX(node.width, canvas) : node.width;
  const oneLine = (node.fontSize ?? DEFAULT_FONT_SIZE) * ((node.lineHeight || DEFAULT_LINE_HEIGHT) + 0.25);

  return Math.ceil(Math.max(measureRuns([{ text }], node, width).height, oneLine)) + AUTO_HEIGHT_MARGIN;
}
