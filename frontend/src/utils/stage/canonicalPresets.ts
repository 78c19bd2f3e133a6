/*
 * Builds the built-in stage layouts, one for each kind of content. Nodes are placed by element,
 * which takes a position and a type style as short tuples, and preset wraps each list of nodes
 * with an id and the stage background. The clock node is one object shared by four of the layouts,
 * so changing it in place would change it in all of them. The blank layout has its own larger
 * clock, placed by zone.
 */
import type { ConfidenceTarget } from '@shared/presets/document';
import type { TextAlign } from '@shared/presets/node';
import {
  STAGE_PALETTE as COLOR,
  CONFIDENCE_CANVAS,
  type ConfidenceNode,
  type ConfidenceRole,
} from './confidenceNode';
import type { ConfidencePreset } from './confidencePreset';
import { INNER_WIDTH, type NodeLook, nodeAt, nodeFromZone } from './confidenceZones';

const { WIDTH, MARGIN } = CONFIDENCE_CANVAS;

/**
 * Width of the right-hand element in the bottom row, which starts at MARGIN + HALF and so ends at
 * the right margin.
 */
const HALF = Math.round(INNER_WIDTH / 2);
/**
 * The media layout also uses this to start its progress bar beside the clock.
 */
const CLOCK_WIDTH = 240;

/** Left edge, distance below the top margin, width and height, in canvas units. */
type Place = [number, number, number, number];
/**
 * The order matters: size and weight are both numbers, so swapping them would still compile.
 */
type Type = [size: number, weight: number, color: string, align: TextAlign];

/**
 * The top is counted from the margin, but x is used as it stands, so callers add MARGIN to x
 * themselves. The look is spread last and can therefore override the font settings.
 */
function element(role: ConfidenceRole, [x, top, width, height]: Place, type: Type, look?: NodeLook) {
  const [fontSize, weight, fill, align] = type;
  const box = { x, y: MARGIN + top, width, height };
  return nodeAt(role, box, { fontSize, fontWeight: String(weight), fill, align, ...look });
}

/** In the same corner of every layout, so that the eye always finds it. */
const CLOCK = element('clock', [MARGIN, 920, CLOCK_WIDTH, 64], [44, 600, COLOR.clockText, 'left']);

/**
 * The rows must not overlap: the text ends at 540, the title runs from 552 to 608, the next verse
 * from 632 to 912, and the clock row starts at 920.
 */
const VERSE_NODES = [
  element('current-content', [MARGIN, 0, INNER_WIDTH, 540], [76, 500, COLOR.primaryText, 'center']),
  element('current-title', [MARGIN, 552, INNER_WIDTH, 56], [48, 600, COLOR.verseReferenceText, 'center']),
  element('next-content', [MARGIN, 632, INNER_WIDTH, 280], [54, 400, COLOR.upcomingText, 'center']),
  CLOCK,
  element('next-title', [MARGIN + HALF, 920, HALF, 64], [32, 400, COLOR.mutedText, 'right']),
];

/**
 * The next lyrics end at 602 + 318 = 920, just where the clock begins. The progress text starts
 * lower, at 928, but ends level with the clock at 984.
 */
const SONG_NODES = [
  element('current-title', [MARGIN, 0, INNER_WIDTH, 56], [44, 600, COLOR.songTitleText, 'left']),
  element('song-section', [MARGIN, 64, INNER_WIDTH, 40], [32, 700, COLOR.sectionText, 'left']),
  element('current-content', [MARGIN, 116, INNER_WIDTH, 470], [66, 600, COLOR.primaryText, 'center']),
  element('next-content', [MARGIN, 602, INNER_WIDTH, 318], [50, 400, COLOR.upcomingText, 'center']),
  element('song-progress', [MARGIN + HALF, 928, HALF, 56], [24, 400, COLOR.songProgressText, 'right']),
  CLOCK,
];

/**
 * The slide fills the upper part. Below it, notes and the next slide stand side by side, with
 * their labels ending at 592 and their texts running from 598 to 898, clear of the clock.
 */
function slideNodes(): ConfidenceNode[] {
  const titleWidth = Math.round(0.4 * INNER_WIDTH);
  const metaWidth = Math.round(0.3 * INNER_WIDTH);
  // Two equal columns with a gap of 24 between them. The same 24 is in the offset of the right
  // column, so both must change together.
  const column = Math.round((INNER_WIDTH - 24) / 2);
  const right = MARGIN + column + 24;
  const fromTop = { verticalAlign: 'top' } as const;

  return [
    element('current-title', [MARGIN, 0, titleWidth, 56], [42, 700, COLOR.primaryText, 'left']),
    element('current-meta', [MARGIN + titleWidth, 0, metaWidth, 56], [30, 500, COLOR.metaText, 'center']),
    element(
      'current-content',
      [MARGIN, 72, INNER_WIDTH, 472],
      [52, 400, COLOR.slideBodyText, 'left'],
      fromTop,
    ),
    element('label', [MARGIN, 560, column, 32], [24, 600, COLOR.notesLabelText, 'left'], {
      staticText: 'NOTES:',
    }),
    element('presenter-notes', [MARGIN, 598, column, 300], [32, 400, COLOR.notesText, 'left'], fromTop),
    element('label', [right, 560, column, 32], [24, 500, COLOR.labelText, 'left'], { staticText: 'NEXT:' }),
    element('next-content', [right, 598, column, 300], [30, 400, COLOR.mutedText, 'left'], fromTop),
    CLOCK,
  ];
}

function mediaNodes(): ConfidenceNode[] {
  // Leaves a gap of 20 after the clock. The bar starts that far in and is shortened by the same
  // amount, so it still ends at the right margin.
  const barStart = CLOCK_WIDTH + 20;

  // The preview is centred on the full canvas width and ends at 80 + 720 = 800, above the row of
  // times at 820. Position, separator and duration touch at 700 and 780, and their alignment draws
  // both times towards the slash.
  return [
    element('label', [(WIDTH - 1280) / 2, 80, 1280, 720], [28, 400, COLOR.primaryText, 'center'], {
      type: 'preview-thumbnail',
      staticText: '',
      previewConfig: { showBorder: true, borderColor: 'rgba(255, 255, 255, 0.25)', borderRadius: 12 },
    }),
    element('media-position', [450, 820, 250, 100], [56, 600, COLOR.positionText, 'right']),
    element('media-separator', [700, 820, 80, 100], [48, 300, COLOR.mutedText, 'center'], {
      staticText: '/',
    }),
    element('media-duration', [780, 820, 250, 100], [56, 600, COLOR.durationText, 'left']),
    element('media-remaining', [1150, 820, 480, 100], [44, 500, COLOR.remainingText, 'right']),
    element(
      'media-progress-bar',
      [MARGIN + barStart, 940, INNER_WIDTH - barStart, 16],
      [20, 400, COLOR.progressBar, 'center'],
      {
        type: 'progress-bar',
        progressBarConfig: {
          barColor: COLOR.progressBar,
          backgroundColor: COLOR.progressTrack,
          height: 16,
          borderRadius: 8,
          showPercentage: false,
        },
      },
    ),
    CLOCK,
  ];
}

const BLANK_NODES = [
  nodeFromZone({ zoneId: 'main', role: 'clock', fontSize: 120, fontWeight: '300', fill: COLOR.primaryText }),
];

function preset(targetType: ConfidenceTarget, name: string, description: string, nodes: ConfidenceNode[]) {
  // The id depends only on the target type, so it is the same at every start, and a second preset
  // for one type would clash with the first.
  const id = `default-confidence-${targetType}`;
  return { id, name, description, targetType, nodes, canvasBackground: COLOR.stageBackground };
}

/** One stage display for each kind of content. Every start brings the library back to exactly these. */
export const canonicalConfidencePresets: readonly ConfidencePreset[] = [
  preset('verse', 'Stage: Scripture', 'The verse, its reference and the verse to come', VERSE_NODES),
  preset('song', 'Stage: Song', 'The lyrics, the section and the lines to come', SONG_NODES),
  preset('slide', 'Stage: Slides', "The slide, the speaker's notes and the slide to come", slideNodes()),
  preset('media', 'Stage: Media', 'The picture or video, with the time that is left', mediaNodes()),
  preset('blank', 'Stage: Clock', 'The time of day', BLANK_NODES),
];
