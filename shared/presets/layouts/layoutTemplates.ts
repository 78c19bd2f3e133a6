/*
 * Computes the boxes of each layout for a given type style, as templates that still lack an id.
 * Boxes are written in projector pixels and become fractions of the canvas in one helper, through
 * which both rectangles and texts pass. Small style fragments are spread into each text, and the
 * parts that several layouts share are built by local functions.
 */
import { boxToFractions, PROJECTOR_CANVAS_SIZE } from '../canvas';
import { DEFAULT_FONT_FAMILY, type PresetNode } from '../node';
import { roleDefaultText } from '../roles/roleRegistry';
import type { TextRole } from '../roles/textRole';
import type { LayoutId } from './layoutIds';

/**
 * The id is left out because one template serves many nodes, and each needs its own.
 */
export type NodeTemplate = Omit<PresetNode, 'id'>;

/** The fonts and colours in which the layouts are set. */
export interface TypeStyle {
  /**
   * The main quote layout also takes its font family from here, but keeps the weight of the body.
   */
  heading: Pick<PresetNode, 'fontFamily' | 'fontWeight'>;
  body: Pick<PresetNode, 'fontFamily' | 'fontWeight'>;
  /**
   * Colours the rules, the labels, the bar beside a livestream band and the title of the body
   * layout.
   */
  accent: string;
  /** Behind the text of a livestream layout. A video mixer's luma key cuts out whatever is dark, so a middle tone. */
  band: string;
}

/** Left, top, width and height on the projector canvas. */
type PixelBox = [number, number, number, number];

/**
 * Fractions let the same template fit a canvas of another size, where they are multiplied by its
 * width and height.
 */
function boxOf([x, y, width, height]: PixelBox) {
  return boxToFractions({ x, y, width, height }, PROJECTOR_CANVAS_SIZE);
}

/**
 * The extras are spread last, so they can replace the fill and even the box.
 */
export function rectangleTemplate(box: PixelBox, fill: string, more?: Partial<NodeTemplate>): NodeTemplate {
  return { type: 'shape', shapeType: 'rectangle', ...boxOf(box), fill, ...more };
}

/**
 * The defaults come first and the extras last, so a layout names only what differs: a quiet line
 * replaces the white fill and stays centred unless told otherwise.
 */
function text(role: TextRole, box: PixelBox, fontSize: number, more: Partial<NodeTemplate>): NodeTemplate {
  return {
    type: 'text',
    role,
    text: roleDefaultText(role),
    ...boxOf(box),
    fontSize,
    fontFamily: DEFAULT_FONT_FAMILY,
    fill: '#FFFFFF',
    align: 'center',
    verticalAlign: 'middle',
    lineHeight: 1.25,
    resizeMode: 'fixed',
    ...more,
  };
}

/** The boxes of every layout, bottom first. New layouts and the built-in presets both start from them. */
export function layoutTemplates({
  heading,
  body,
  accent,
  band,
}: TypeStyle): Record<LayoutId, NodeTemplate[]> {
  const title = { ...heading, lineHeight: 1.12 };
  const prose = { ...body, lineHeight: 1.34 };
  // Labels and quiet lines name no font family, so they stay in the default one whatever style is
  // passed. Where a livestream layout wants tighter letters, its spacing of 3 must follow the
  // spread of this fragment, or the 5 would win.
  const label = { fontWeight: '600', fill: accent, letterSpacing: 5, textTransform: 'uppercase' } as const;
  const quiet = { fontWeight: '400', fill: '#D5DAE6' };
  const left = { align: 'left' } as const;
  const right = { align: 'right' } as const;
  // More text than a lower third can hold runs away from the heading, not over it.
  const downward = { verticalAlign: 'top' } as const;

  // Centred at 900 + 60 = 960, the same middle as the text boxes that start at 150 and are 1620
  // wide.
  const rule = (y: number) => rectangleTemplate([900, y, 120, 4], accent, { cornerRadius: 2 });
  // The band ends at 1026 wherever it starts, so a top of 756 makes it 270 high and a top of 736
  // makes it 290. The bar follows the band in the list in order to lie on top of it, and it ends
  // at 104, clear of the text that starts at 144.
  const lowerThird = (y: number) => [
    rectangleTemplate([96, y, 1728, 1026 - y], band, { opacity: 0.92 }),
    rectangleTemplate([96, y, 8, 1026 - y], accent),
  ];

  const scripture = (words: TextRole, address: TextRole) => [
    text(words, [150, 90, 1620, 700], 80, prose),
    rule(822),
    text(address, [150, 848, 1620, 70], 44, label),
    text('verse-copyright', [150, 976, 1620, 70], 20, { ...quiet, verticalAlign: 'bottom' }),
  ];
  const streamScripture = (words: TextRole, address: TextRole) => [
    ...lowerThird(736),
    text(address, [144, 754, 1340, 48], 30, { ...label, ...left, letterSpacing: 3 }),
    text(words, [144, 802, 1640, 176], 44, { ...body, ...left, ...downward }),
    text('verse-copyright', [144, 978, 1640, 44], 15, { ...quiet, ...left }),
  ];

  // The return type asks for every layout id, so a new id does not compile until it has its boxes
  // here.
  return {
    // A song's credits show once, on its title slide.
    lyrics: [text('song-lyrics', [110, 110, 1700, 860], 86, { ...body, lineHeight: 1.32 })],
    'lyrics-livestream': [
      ...lowerThird(756),
      text('song-lyrics', [144, 772, 1640, 238], 54, { ...body, ...left }),
    ],
    'song-title': [
      text('song-number', [150, 130, 1620, 70], 40, label),
      text('song-title', [150, 210, 1620, 390], 148, { ...title, verticalAlign: 'bottom' }),
      rule(644),
      text('song-copyright', [150, 690, 1620, 220], 36, { ...quiet, lineHeight: 1.45, verticalAlign: 'top' }),
    ],
    'song-title-livestream': [
      ...lowerThird(756),
      text('song-title', [144, 772, 1000, 238], 68, { ...title, ...left }),
      text('song-copyright', [1164, 772, 620, 238], 22, { ...quiet, ...right }),
    ],
    verse: [
      ...scripture('verse', 'verse-address'),
      text('verse-version', [150, 918, 1620, 46], 28, { ...quiet, letterSpacing: 4 }),
    ],
    'verse-livestream': [
      ...streamScripture('verse', 'verse-address'),
      text('verse-version', [1504, 754, 280, 48], 24, { ...quiet, ...right, letterSpacing: 3 }),
    ],
    title: [
      text('slide-title', [150, 170, 1620, 430], 140, { ...title, verticalAlign: 'bottom' }),
      rule(644),
      text('slide-subtitle', [150, 686, 1620, 220], 56, { ...quiet, verticalAlign: 'top' }),
    ],
    'title-livestream': [
      ...lowerThird(756),
      text('slide-title', [144, 770, 1640, 136], 66, { ...title, ...left, verticalAlign: 'bottom' }),
      text('slide-subtitle', [144, 906, 1640, 106], 34, { ...quiet, ...left, ...downward }),
    ],
    body: [
      text('slide-title', [150, 70, 1620, 130], 72, { ...title, fill: accent }),
      text('slide-body', [150, 210, 1620, 690], 78, prose),
      text('slide-subtitle', [150, 920, 1620, 80], 40, quiet),
    ],
    'body-livestream': [
      ...lowerThird(756),
      text('slide-title', [144, 774, 1640, 48], 30, { ...label, ...left, letterSpacing: 3 }),
      text('slide-body', [144, 824, 1640, 184], 46, { ...body, ...left, ...downward }),
    ],
    quote: [
      text('slide-title', [150, 80, 1620, 70], 40, label),
      text('slide-quote', [190, 160, 1540, 640], 82, {
        ...prose,
        fontFamily: heading.fontFamily,
        fontStyle: 'italic',
      }),
      rule(832),
      text('slide-subtitle', [150, 862, 1620, 90], 44, quiet),
    ],
    'quote-livestream': [
      ...lowerThird(756),
      text('slide-quote', [144, 776, 1640, 180], 46, {
        ...body,
        ...left,
        fontStyle: 'italic',
        verticalAlign: 'bottom',
      }),
      text('slide-subtitle', [144, 958, 1640, 50], 30, { ...quiet, ...left }),
    ],
    passage: scripture('passage-text', 'passage-address'),
    'passage-livestream': streamScripture('passage-text', 'passage-address'),
    confidence: [
      text('verse-address', [80, 50, 1760, 110], 64, { ...label, ...left }),
      text('verse', [80, 180, 1760, 840], 96, { ...body, ...left, verticalAlign: 'top' }),
    ],
  };
}
